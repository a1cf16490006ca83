import { useEffect, useMemo } from 'react';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { Wallet } from '../list/listModel.ts';

/** The plugins that connect a wallet. One that the marketplace doesn't list can't be had. */
const WALLETS = [
  { wallet: 'zell_money', name: 'Zell Money', plugin: 'zell-money' },
  { wallet: 'stripe_link', name: 'Stripe Link', plugin: 'stripe-link' },
  { wallet: 'shop_pay', name: 'Shop Pay', plugin: 'shop-pay' },
] as const;

/**
 * After each start, connectors take a while to say how they are, and any can be out of reach for a moment. What the user
 * has chosen to pay with stays chosen meanwhile.
 */
const isUsable = ({ status, disabledByUser }: McpServerSummary): boolean =>
  !disabledByUser && !['needsAuth', 'needsGrant', 'disabledByTeamAdminPolicy'].includes(status);

export interface Wallets {
  connected: readonly Wallet[];
  toConnect: readonly Wallet[];
  /** It can't be told yet what is connected. */
  isLoading: boolean;
}

/** Nothing is known yet, not even from before. */
export const isAwaited = (state: ReadState<unknown>) =>
  state.status === 'loading' && state.previous === undefined;

/** Nothing is connected, nor to be connected, until both lists have been read. */
export function useWallets(): Wallets {
  const { mcp } = useClient();
  const listed = useStoreSelector(mcp.catalogSnapshots, (state) => shownValue(state)?.plugins);
  const servers = useStoreSelector(mcp.serverSnapshots, (state) => shownValue(state)?.servers);
  const isCatalogAwaited = useStoreSelector(mcp.catalogSnapshots, isAwaited);
  const areServersAwaited = useStoreSelector(mcp.serverSnapshots, isAwaited);
  const isLoading = isCatalogAwaited || areServersAwaited;
  useEffect(() => void mcp.loadServers(), [mcp]);
  return useMemo(() => {
    if (!listed || !servers) return { connected: [], toConnect: [], isLoading };
    const known = WALLETS.flatMap(({ plugin, ...wallet }): Wallet[] => {
      const entry = listed.find(({ name, pluginName }) => [name, pluginName].includes(plugin));
      return entry ? [{ ...wallet, pluginId: entry.id }] : [];
    });
    const isConnected = ({ pluginId }: Wallet) =>
      servers.some((server) => server.pluginId === pluginId && isUsable(server));
    return {
      connected: known.filter(isConnected),
      toConnect: known.filter((wallet) => !isConnected(wallet)),
      isLoading,
    };
  }, [listed, servers, isLoading]);
}
