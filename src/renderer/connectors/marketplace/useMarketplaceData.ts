import { useEffect, useMemo } from 'react';
import type { EffectivePlugin, McpServerSummary } from '../../../contracts/host/connectors.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { catalogOf } from '../catalog/mergeCatalog.ts';
import { catalogIn } from '../catalog/useCatalog.ts';

/** News comes by itself; this catches what was missed. */
const POLL_MS = 30_000;
const CATALOG_FIRST = 'tamb_catalog_first';

export interface MarketplaceData {
  servers: readonly McpServerSummary[];
  /** Those that the product itself serves, also while they are turned off. */
  orvoServers: readonly McpServerSummary[];
  catalog: readonly CatalogEntry[];
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>;
  /** How many of the team have each plugin. */
  installCounts: Readonly<Record<string, number>>;
  /** The catalogue is still being read, so only what the app brings is there. */
  isCatalogPending: boolean;
  /** It isn't known yet what the user has. */
  isInstallStatePending: boolean;
  hasCatalogFailed: boolean;
  /** What the user has can't be read. */
  hasInstalledFailed: boolean;
}

const NO_PLUGINS: MarketplaceData['effectivePlugins'] = new Map();
const NO_SERVERS: readonly McpServerSummary[] = [];
const NO_COUNTS: MarketplaceData['installCounts'] = {};
const NO_CATALOG = { plugins: [], includesPrivateMarketplaces: false };

/** All that the marketplace shows. What fails or comes late leaves the rest standing. */
export function useMarketplaceData({ hasFocusTarget }: { hasFocusTarget: boolean }): MarketplaceData {
  const { mcp } = useClient();
  const { say } = useTexts();
  useEffect(() => mcp.retainServers({ pollIntervalMs: POLL_MS }), [mcp]);
  const listing = useStoreSelector(mcp.serverSnapshots, shownValue);
  const listingStatus = useStoreSelector(mcp.serverSnapshots, ({ status }) => status);
  const listed = useStoreSelector(mcp.catalogSnapshots, catalogIn);
  const hasCatalogFailed = useStoreSelector(mcp.catalogSnapshots, ({ status }) => status === 'failed');
  const plugins = useStoreSelector(mcp.effectivePluginsSnapshots, shownValue);
  const pluginsStatus = useStoreSelector(mcp.effectivePluginsSnapshots, ({ status }) => status);
  const counts = useStoreSelector(mcp.teamPopularitySnapshots, shownValue);

  const canShowFirst = !listing && !hasFocusTarget && (listed?.plugins.length ?? 0) > 0;
  const showsFirst = useExposedGate(CATALOG_FIRST, { isExposed: canShowFirst }) && canShowFirst;
  const isCatalogPending = !listed && !hasCatalogFailed;
  const isHeldBack = !listing && !showsFirst && listingStatus === 'loading';

  const servers = listing?.servers ?? NO_SERVERS;
  const orvoServers = useMemo(
    () => [...servers, ...(listing?.catalogOnlyServers ?? [])].filter(({ servedBy }) => servedBy === 'orvo'),
    [servers, listing],
  );
  const catalog = useMemo(
    () =>
      catalogOf(say, (!isHeldBack && listed) || NO_CATALOG, servers)
        // LATER(credentials): the vault and the inbox, once they have a page.
        .filter(({ native }) => !native),
    [say, listed, servers, isHeldBack],
  );
  const hasInstalledFailed =
    (!listing && listingStatus === 'failed') || (!plugins && pluginsStatus === 'failed');
  return useMemo(
    () => ({
      servers,
      orvoServers,
      catalog,
      effectivePlugins: plugins?.byId ?? NO_PLUGINS,
      installCounts: counts ?? NO_COUNTS,
      isCatalogPending: isCatalogPending || isHeldBack,
      isInstallStatePending: !listing || !plugins,
      hasCatalogFailed,
      hasInstalledFailed,
    }),
    [
      servers,
      orvoServers,
      catalog,
      plugins,
      counts,
      isCatalogPending,
      isHeldBack,
      listing,
      hasCatalogFailed,
      hasInstalledFailed,
    ],
  );
}
