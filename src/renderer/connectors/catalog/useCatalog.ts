import { useEffect, useMemo } from 'react';
import type { EffectivePlugin, McpServerSummary, PluginListing } from '../../../contracts/host/connectors.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import { markUnavailableEntries } from './isOffered.ts';
import { catalogOf } from './mergeCatalog.ts';
import { text } from './messages.ts';

export interface PromoCatalog {
  listed: readonly PluginListing[];
  servers: readonly McpServerSummary[];
  effectivePluginsById: ReadonlyMap<string, EffectivePlugin>;
  teamInstallCounts: Readonly<Record<string, number>>;
}

const NOTHING: Readonly<Record<string, number>> = {};
const WITHHELD = { plugins: [], includesPrivateMarketplaces: false };

/** Some accounts have no marketplace, and still connect what comes with the app. */
export const catalogIn = <T>(state: ReadState<T>): T | typeof WITHHELD | undefined =>
  state.status === 'unavailable' || state.status === 'empty' ? WITHHELD : shownValue(state);

/** What can be connected and what is, to pick from. Undefined until all of it has been read. */
export function usePromoCatalog(): PromoCatalog | undefined {
  const { mcp } = useClient();
  const catalog = useStoreSelector(mcp.catalogSnapshots, catalogIn);
  const state = useStoreSelector(mcp.serverSnapshots, shownValue);
  const plugins = useStoreSelector(mcp.effectivePluginsSnapshots, shownValue);
  const counts = useStoreSelector(mcp.teamPopularitySnapshots, shownValue);
  return useMemo(
    () =>
      catalog &&
      state &&
      plugins && {
        listed: catalog.plugins,
        servers: state.servers,
        effectivePluginsById: plugins.byId,
        teamInstallCounts: counts ?? NOTHING,
      },
    [catalog, state, plugins, counts],
  );
}

export interface CatalogWithServers {
  servers: readonly McpServerSummary[];
  catalog: readonly CatalogEntry[];
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>;
}

/** The rows of the marketplace with the user's servers. Undefined until both have been read. */
export function useCatalogWithServers(): CatalogWithServers | undefined {
  const { mcp } = useClient();
  const { say } = useTexts();
  const listed = useStoreSelector(mcp.catalogSnapshots, catalogIn);
  const state = useStoreSelector(mcp.serverSnapshots, shownValue);
  const plugins = useStoreSelector(mcp.effectivePluginsSnapshots, shownValue);
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  return useMemo(() => {
    if (!listed || !state || !plugins) return undefined;
    const { servers, catalogOnlyServers = [] } = state;
    const all = catalogOf(say, listed, servers);
    const catalog = isLimited ? markUnavailableEntries(all, [...servers, ...catalogOnlyServers]) : all;
    return { servers, catalog, effectivePlugins: plugins.byId };
  }, [say, listed, state, plugins, isLimited]);
}

const isUnread = (state: ReadState<unknown>) => state.status === 'failed' && shownValue(state) === undefined;

/** Reads again what `useCatalogWithServers` waits for in vain. Null unless something has failed. */
export function useCatalogRetry(): (() => void) | null {
  const { mcp } = useClient();
  const hasCatalogFailed = useStoreSelector(mcp.catalogSnapshots, isUnread);
  const haveServersFailed = useStoreSelector(mcp.serverSnapshots, isUnread);
  const havePluginsFailed = useStoreSelector(mcp.effectivePluginsSnapshots, isUnread);
  if (!hasCatalogFailed && !haveServersFailed && !havePluginsFailed) return null;
  return () => {
    if (hasCatalogFailed) reportOutcome('mcp-catalog', mcp.refreshCatalog());
    if (haveServersFailed) mcp.refreshServers();
    if (havePluginsFailed) reportOutcome('effective-plugins', mcp.refreshEffectivePlugins());
  };
}

/** How many apps are connected, in words. Until that is known, it is the number from last time. */
export function useConnectorPeek(): string | null {
  const { connectedAppCount, mcp } = useClient();
  // Keeps the count up to date while it is shown.
  useEffect(() => mcp.serverSnapshots.subscribe(() => {}), [mcp]);
  const count = useStoreSelector(connectedAppCount.snapshots, (known) => known);
  const { say } = useTexts();
  return count ? say(text.appsConnected, { count }) : null;
}
