import { useEffect, useMemo } from 'react';
import { accountKeyOf, connectorKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { catalogRowInstallState, serversByName } from '../../connectors/catalog/installState.ts';
import { useCatalogWithServers } from '../../connectors/catalog/useCatalog.ts';
import type { SuppliedConnector } from '../../connectors/chat-card/ConnectorCardForKey.tsx';
import { useMarketplaceActions } from '../../connectors/marketplace/actions/useMarketplaceActions.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { offeredConnectors } from './offeredConnectors.ts';

const NOTHING = { servers: [], catalog: [], effectivePlugins: new Map<never, never>() };
const origin = { entryPoint: 'other' } as const;
const POLL_MS = 60_000;

const isUnread = (state: ReadState<unknown>) => state.status === 'failed' && shownValue(state) === undefined;

/** The connectors that a newcomer is offered, by name, and their state. Undefined until they are known. */
export function useSuppliedConnectors(email: string | null) {
  const { mcp, connectorSignIns } = useClient();
  useEffect(() => mcp.retainServers({ pollIntervalMs: POLL_MS }), [mcp]);
  const known = useCatalogWithServers();
  const hasNoCatalog = useStoreSelector(mcp.catalogSnapshots, isUnread);
  const hasNoServers = useStoreSelector(mcp.serverSnapshots, isUnread);
  const { servers, catalog, effectivePlugins } = known ?? NOTHING;
  const actions = useMarketplaceActions({ servers, effectivePlugins, agentId: null, onGone() {} });
  const signIns = useStore(connectorSignIns.snapshots);
  const offered = useMemo(() => offeredConnectors(catalog, email), [catalog, email]);
  const byName = useMemo(() => serversByName(servers), [servers]);

  const supply = (entry: CatalogEntry): SuppliedConnector => {
    const { server } = catalogRowInstallState(entry, servers, byName, effectivePlugins);
    const signIn = server && signIns.get(connectorKeyOf(server))?.status;
    const connect = () =>
      reportOutcome(
        'onboarding-connect',
        server
          ? actions.signInServer(server.id, { ...origin, accountKey: accountKeyOf(server) })
          : actions.add(entry, origin),
      );
    return {
      displayName: entry.displayName,
      description: entry.description,
      iconId: entry.iconId,
      iconUrl: server?.logoUrl ?? entry.iconUrl,
      isConnected: server?.status === 'connected',
      toolCount: server?.toolCount ?? 0,
      isBusy:
        actions.activities.has(entry.id) || (server !== undefined && actions.busyServerIds.has(server.id)),
      signIn,
      onAction: () => (server && signIn === 'waiting' ? connectorSignIns.reopen(server, connect) : connect()),
    };
  };
  return {
    connectors: known && new Map(offered.map((entry) => [entry.name, supply(entry)])),
    /** True until the network is back. */
    isOutOfReach: !known && (hasNoCatalog || hasNoServers),
    problem: actions.notice?.kind === 'error' ? actions.notice.text : null,
  };
}
