import { useEffect, useMemo } from 'react';
import type { EffectivePlugin, McpServerSummary } from '../../../contracts/host/connectors.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useIsOnePasswordBrokered } from '../../client/integrations/credentials/useIsOnePasswordBrokered.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import {
  NATIVE_PLUGIN_IDS,
  type NativePluginId,
} from '../../../foundation/model/connectors/nativePlugins.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { productServedRowOf } from '../catalog/installState.ts';
import { markUnavailableEntries } from '../catalog/isOffered.ts';
import { catalogOf } from '../catalog/mergeCatalog.ts';
import { catalogIn } from '../catalog/useCatalog.ts';
import { useNativePluginConnected, useNativePluginEnablement } from '../native/nativeState.ts';

/** News comes by itself; this catches what was missed. */
const POLL_MS = 30_000;
const CATALOG_FIRST = 'tamb_catalog_first';

export interface MarketplaceData {
  servers: readonly McpServerSummary[];
  /** Those that the product itself serves, also while they are turned off. */
  orvoServers: readonly McpServerSummary[];
  catalog: readonly CatalogEntry[];
  /** The account may only have what the product itself serves. */
  isOrvoConnectorsOnly: boolean;
  /** The entries of the catalogue that can be added. */
  offered: readonly CatalogEntry[];
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>;
  /** What comes with the app and is connected. */
  connectedNatives: ReadonlySet<NativePluginId>;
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
  useEffect(() => mcp.retainServers({ pollIntervalMs: POLL_MS, reuseFreshRead: true }), [mcp]);
  const listing = useStoreSelector(mcp.serverSnapshots, shownValue);
  const listingStatus = useStoreSelector(mcp.serverSnapshots, ({ status }) => status);
  const listed = useStoreSelector(mcp.catalogSnapshots, catalogIn);
  // What was read before still serves.
  const hasCatalogFailed = useStoreSelector(
    mcp.catalogSnapshots,
    (state) => state.status === 'failed' && !catalogIn(state),
  );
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
  const onePasswordBrokered = useIsOnePasswordBrokered();
  const hasInbox = useNativePluginEnablement()({ native: 'email' }) === 'enabled';
  const isOrvoConnectorsOnly = useAccessFlag('orvoConnectorsOnly');
  const [catalog, offered] = useMemo(() => {
    const all = catalogOf(say, (!isHeldBack && listed) || NO_CATALOG, servers, {
      onePasswordBrokered,
    }).filter(({ native }) => hasInbox || native !== 'email');
    if (!isOrvoConnectorsOnly) return [all, all];
    const marked = markUnavailableEntries(all, orvoServers);
    return [marked, marked.filter((entry) => productServedRowOf(entry, orvoServers))];
  }, [say, listed, servers, isHeldBack, onePasswordBrokered, hasInbox, isOrvoConnectorsOnly, orvoServers]);
  const isConnected = useNativePluginConnected();
  const connectedIds = NATIVE_PLUGIN_IDS.filter((native) => isConnected({ native })).join(' ');
  const connectedNatives = useMemo(
    () => new Set(NATIVE_PLUGIN_IDS.filter((native) => connectedIds.split(' ').includes(native))),
    [connectedIds],
  );
  const hasInstalledFailed =
    (!listing && listingStatus === 'failed') || (!plugins && pluginsStatus === 'failed');
  return useMemo(
    () => ({
      servers,
      orvoServers,
      catalog,
      isOrvoConnectorsOnly,
      offered,
      effectivePlugins: plugins?.byId ?? NO_PLUGINS,
      connectedNatives,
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
      isOrvoConnectorsOnly,
      offered,
      connectedNatives,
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
