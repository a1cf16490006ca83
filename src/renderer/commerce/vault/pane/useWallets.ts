import { useEffect, useMemo } from 'react';
import { WALLET_METHODS } from '../../../../card-formats/orders/payment.ts';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { isAwaited } from '../../../client/reads/readStates.ts';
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
 * After each start, connectors take a while to report how they are, and any can be out of reach for a moment.
 * Meanwhile, the wallet that the user has chosen to pay with stays chosen.
 */
const isUsable = ({ status, disabledByUser, hasDefaultSlotToken, accounts }: McpServerSummary): boolean => {
  const hasToken = hasDefaultSlotToken !== false || accounts?.some((account) => account.hasToken);
  const isSignedOut = status !== 'connected' && !hasToken;
  const isWithheld = ['needsAuth', 'needsGrant', 'disabledByTeamAdminPolicy'].includes(status);
  return !disabledByUser && !isSignedOut && !isWithheld;
};

export interface Wallets {
  connected: readonly Wallet[];
  toConnect: readonly Wallet[];
  /** It isn't known yet what is connected. */
  isLoading: boolean;
  /** The lists that say what is connected haven't been read, or can't be. */
  isUnknown: boolean;
}

/** `connected` and `toConnect` are empty until both lists have been read. */
export function useWallets(): Wallets {
  const { mcp } = useClient();
  const listed = useStoreSelector(mcp.catalogSnapshots, (state) => shownValue(state)?.plugins);
  const servers = useStoreSelector(mcp.serverSnapshots, (state) => shownValue(state)?.servers);
  const isCatalogAwaited = useStoreSelector(mcp.catalogSnapshots, isAwaited);
  const areServersAwaited = useStoreSelector(mcp.serverSnapshots, isAwaited);
  const isLoading = isCatalogAwaited || areServersAwaited;
  useEffect(() => void mcp.loadServers(), [mcp]);
  return useMemo(() => {
    if (!listed || !servers) return { connected: [], toConnect: [], isLoading, isUnknown: true };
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
      isUnknown: false,
    };
  }, [listed, servers, isLoading]);
}

/** The wallets that can pay. While it isn't known what is connected, the one that the user has chosen stays. */
export function usePayingWallets(chosenId: string | undefined) {
  const { connected, isUnknown, isLoading } = useWallets();
  const wallets: readonly Pick<Wallet, 'wallet' | 'name'>[] = isUnknown
    ? WALLETS.filter(({ wallet }) => wallet === chosenId)
    : connected;
  /** `isAwaited`: whether the chosen one can pay isn't known yet. */
  return { wallets, isAwaited: isLoading && isOneOf(WALLET_METHODS, chosenId) };
}
