import type { CartItem } from '../../../contracts/host/cartItem.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { addRefusalOf, cartLineOf, type CartLines, shownLinesOf, withQuantity } from './cartLines.ts';
import { cartItemKeyOf } from './offerMatch.ts';
import { createStartedCheckouts } from './startedCheckouts.ts';

type SkipReason = 'unchanged' | 'reset' | 'full';

export type CartOutcome =
  { kind: 'landed' } | { kind: 'skipped'; reason: SkipReason } | { kind: 'failed'; error: unknown };

/** `ask`: the Bot settles the address with the user. */
export type CartDelivery = { kind: 'ask' } | { kind: 'saved'; addressId: string };

/** A change, planned on the cart as the changes before it left it. `shown` stands until the host has answered. */
type Plan = (lines: CartLines) => SkipReason | { shown?: CartLines; send(): Promise<CartLines> };

/** An add may land between the two presses of a double press. */
const REPEAT_MS = 1000;

const skipped = (reason: SkipReason): CartOutcome => ({ kind: 'skipped', reason });

export type CartStore = ReturnType<typeof createCartStore>;

/** The shopping cart of each Bot. The changes to one cart go out one after the other, and none rejects. */
export function createCartStore({
  desktop,
  clock,
  session,
  registry,
}: Pick<ModuleDeps, 'desktop' | 'clock' | 'session' | 'registry'>) {
  const checkouts = createStartedCheckouts({ registry, session });
  const list = (agentId: string): Promise<CartLines> => desktop.listCartItems({ agentId });
  const carts = createKeyedResource({ name: 'cart', read: list, lifetime: 'revalidate', clock });
  const deliveries = createCell<ReadonlyMap<string, CartDelivery>>(new Map(), { name: 'cart.deliveries' });
  const lastChanges = new Map<string, Promise<unknown>>();
  const recentAdds = new Set<string>();

  async function perform(agentId: string, plan: Plan, account: AbortSignal): Promise<CartOutcome> {
    let before: CartLines | undefined;
    try {
      if (account.aborted) return skipped('reset');
      const known = carts.snapshotsFor(agentId).get();
      // A quantity is sent as a total, so it must never be counted from a cart that is out of date.
      before = (known.status === 'ready' && shownLinesOf(known)) || (await list(agentId));
      if (account.aborted) return skipped('reset');
      const step = plan(before);
      if (typeof step === 'string') return skipped(step);
      if (step.shown) carts.replace(agentId, step.shown);
      const after = await step.send();
      if (account.aborted) return skipped('reset');
      carts.replace(agentId, after);
      return { kind: 'landed' };
    } catch (error) {
      if (account.aborted) return skipped('reset');
      if (before) carts.replace(agentId, before);
      // Reads the cart anew, since perhaps only the answer was lost.
      carts.refresh(agentId);
      return { kind: 'failed', error };
    }
  }

  function change(agentId: string, plan: Plan): Promise<CartOutcome> {
    const account = session.accountScope();
    const outcome = Promise.resolve(lastChanges.get(agentId)).then(() => perform(agentId, plan, account));
    lastChanges.set(agentId, outcome);
    return outcome;
  }

  function setting(agentId: string, lines: CartLines, given: CartItem, quantity: number) {
    // The backend knows a line by its own spelling of the address and options.
    const { offerUrl, options } = cartLineOf(lines, given)?.item ?? given;
    return {
      shown: withQuantity(lines, given, quantity, clock.now()),
      send: () => desktop.setCartItem({ agentId, item: { ...given, offerUrl, options }, quantity }),
    };
  }

  return {
    snapshotsFor: carts.snapshotsFor,
    reload: carts.refresh,
    deliveries: deliveries as CellView<ReadonlyMap<string, CartDelivery>>,
    pickDelivery: (agentId: string, delivery: CartDelivery) =>
      deliveries.set(new Map(deliveries.get()).set(agentId, delivery)),

    /** One more of the item. The same again, while that is on its way or just after, changes nothing. */
    async add(agentId: string, item: CartItem): Promise<CartOutcome> {
      const key = `${agentId}/${cartItemKeyOf(item)}`;
      if (recentAdds.has(key)) return skipped('unchanged');
      recentAdds.add(key);
      const outcome = await change(
        agentId,
        (lines) =>
          addRefusalOf(lines, item) ??
          setting(agentId, lines, item, (cartLineOf(lines, item)?.quantity ?? 0) + 1),
      );
      if (outcome.kind === 'landed') clock.schedule(REPEAT_MS, () => recentAdds.delete(key));
      else recentAdds.delete(key);
      return outcome;
    },
    setQuantity: (agentId: string, item: CartItem, quantity: number) =>
      change(agentId, (lines) =>
        (cartLineOf(lines, item)?.quantity ?? 0) === quantity
          ? 'unchanged'
          : setting(agentId, lines, item, quantity),
      ),
    remove: (agentId: string, items: readonly CartItem[]) =>
      change(agentId, (lines) => {
        const gone = items.flatMap((item) => cartLineOf(lines, item)?.item ?? []);
        if (gone.length === 0) return 'unchanged';
        return {
          shown: lines.filter((line) => !gone.includes(line.item)),
          send: () => desktop.removeCartItems({ agentId, items: gone }),
        };
      }),
    /** `unchanged`: one of the items is gone, or is being paid for already. */
    startCheckout: (agentId: string, items: readonly CartItem[], checkoutId: string) =>
      change(agentId, (lines) => {
        const held = items.map((item) => cartLineOf(lines, item));
        if (held.some((line) => !line || line.checkout?.isLocked)) return 'unchanged';
        const isFree = lines.every((line) => !line.checkout?.isLocked);
        return {
          async send() {
            // The earlier ones are over.
            if (isFree) await checkouts.forget(agentId, await checkouts.idsOf(agentId));
            await checkouts.note(agentId, checkoutId);
            return desktop.startCartCheckout({
              agentId,
              items: held.flatMap((line) => line?.item ?? []),
              checkoutId,
            });
          },
        };
      }),
    /** Without an id, all that were begun on this computer. `unchanged`: there were none. */
    async cancelCheckout(agentId: string, checkoutId?: string): Promise<CartOutcome> {
      const account = session.accountScope();
      const ids = checkoutId === undefined ? await checkouts.idsOf(agentId).catch(() => []) : [checkoutId];
      if (account.aborted) return skipped('reset');
      if (ids.length === 0) return skipped('unchanged');
      return change(agentId, (lines) => ({
        async send() {
          let after = lines;
          for (const id of ids) after = await desktop.cancelCartCheckout({ agentId, checkoutId: id });
          await checkouts.forget(agentId, ids);
          return after;
        },
      }));
    },

    refreshRead: carts.refreshRead,
    connect: carts.connect,
    noteReconnect: carts.noteReconnect,
    reset() {
      carts.reset();
      deliveries.set(new Map());
      lastChanges.clear();
      recentAdds.clear();
    },
    dispose: carts.dispose,
  };
}
