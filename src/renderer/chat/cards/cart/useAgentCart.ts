import { useMemo } from 'react';
import type { CartItem } from '../../../../contracts/host/cartItem.ts';
import type { CartDelivery, CartOutcome } from '../../../client/cart/cart.ts';
import { type CartLines, shownLinesOf, withQuantity } from '../../../client/cart/cartLines.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useRosterBot } from '../../entry-views/pieces/useRosterBot.ts';
import { useOptionalStore } from '../../links/useOptionalStore.ts';

const DEFAULT_DELIVERY: CartDelivery = { kind: 'ask' };

const doNothing = async (): Promise<CartOutcome> => ({ kind: 'skipped', reason: 'unchanged' });

/** The cart of a conversation. Where there is none, it reads nothing and its actions do nothing. */
export function useAgentCart(givenId: string | null) {
  const { cart } = useClient();
  const isOn = useFeatureGate('orvo_bot_shopping_cart');
  const bot = useRosterBot(givenId ?? '');
  const agentId = isOn && bot && !bot.isGroup ? givenId : null;
  const read = useOptionalStore(agentId === null ? undefined : cart.snapshotsFor(agentId));
  const delivery = useStoreSelector(cart.deliveries, (all) => all.get(agentId ?? '') ?? DEFAULT_DELIVERY);
  const wanted = useStoreSelector(cart.wanted, (all) => all.get(agentId ?? ''), Object.is);
  const actions = useMemo(() => {
    const bound = <Args extends unknown[]>(act: (id: string, ...args: Args) => Promise<CartOutcome>) =>
      agentId === null ? doNothing : (...args: Args) => act(agentId, ...args);
    return {
      add: bound<[CartItem]>(cart.add),
      setQuantity: bound(cart.setQuantity),
      remove: bound(cart.remove),
      startCheckout: bound(cart.startCheckout),
      cancelCheckout: bound(cart.cancelCheckout),
      startedCheckouts: async () => (agentId === null ? [] : cart.startedCheckouts(agentId)),
      pickDelivery(picked: CartDelivery) {
        if (agentId !== null) cart.pickDelivery(agentId, picked);
      },
      reload() {
        if (agentId !== null) cart.reload(agentId);
      },
    };
  }, [cart, agentId]);
  const stored = read ? shownLinesOf(read) : undefined;
  const lines = useMemo(
    () =>
      stored &&
      [...(wanted?.values() ?? [])].reduce<CartLines>(
        (all, { item, quantity }) => withQuantity(all, item, quantity, 0),
        stored,
      ),
    [stored, wanted],
  );
  return { isAvailable: agentId !== null, read, lines, delivery, ...actions };
}
