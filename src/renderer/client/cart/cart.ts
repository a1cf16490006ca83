import type { CartItem } from '../../../contracts/host/cartItem.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { isAccountChangedError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import {
  addRefusalOf,
  cartLineOf,
  type CartLines,
  isBeingBought,
  isSameLine,
  shownLinesOf,
  withQuantity,
} from './cartLines.ts';
import { cartItemKeyOf } from './offerMatch.ts';
import { createStartedCheckouts, type StartedCheckout } from './startedCheckouts.ts';

type SkipReason = 'unchanged' | 'reset' | 'full';

export type CartOutcome =
  { kind: 'landed' } | { kind: 'skipped'; reason: SkipReason } | { kind: 'failed'; error: unknown };

/** `ask`: the Bot settles the address with the user. */
export type CartDelivery = { kind: 'ask' } | { kind: 'saved'; addressId: string };

/** Plans a change to the cart as earlier changes left it. `shown` stands until the host has answered. */
type Plan = (lines: CartLines) => SkipReason | { shown?: CartLines; send(): Promise<CartLines> };

interface WantedQuantity {
  item: CartItem;
  quantity: number;
}

/** What the user has set and the host hasn't stored yet, by Bot and item. */
type WantedQuantities = ReadonlyMap<string, ReadonlyMap<string, WantedQuantity>>;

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
  const freeing = createRetryPolicy({
    name: 'free-abandoned-cart',
    mode: 'until-signal',
    initialDelayMs: 2_000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    clock,
  });
  const list = (agentId: string) => desktop.listCartItems({ agentId });
  const carts = createKeyedResource<CartLines>({
    name: 'cart',
    async read(agentId) {
      const lines = await list(agentId);
      if (lines.some(isBeingBought)) void freeAbandoned(agentId);
      return lines;
    },
    lifetime: 'revalidate',
    clock,
  });
  const deliveries = createCell<ReadonlyMap<string, CartDelivery>>(new Map(), { name: 'cart.deliveries' });
  const wanted = createCell<WantedQuantities>(new Map(), { name: 'cart.wanted' });
  const lastChanges = new Map<string, Promise<unknown>>();
  const recentAdds = new Set<string>();

  async function perform(
    agentId: string,
    plan: Plan,
    { readsFirst }: { readsFirst: boolean },
  ): Promise<CartOutcome> {
    let before: CartLines | undefined;
    const planOn = (lines: CartLines) => {
      before = lines;
      const step = plan(lines);
      if (typeof step !== 'string' && step.shown) carts.replace(agentId, step.shown);
      return step;
    };
    try {
      const known = carts.snapshotsFor(agentId).get();
      const lines = known.status === 'ready' ? shownLinesOf(known) : undefined;
      let step = lines && planOn(lines);
      if (!step || readsFirst) {
        const now = await list(agentId);
        carts.replace(agentId, now);
        step = planOn(now);
      }
      if (typeof step === 'string') return skipped(step);
      carts.replace(agentId, await step.send());
      return { kind: 'landed' };
    } catch (error) {
      if (isAccountChangedError(error)) return skipped('reset');
      if (before) carts.replace(agentId, before);
      // Reads the cart anew, since perhaps only the answer was lost.
      carts.refresh(agentId);
      return { kind: 'failed', error };
    }
  }

  /** `readsFirst`: for a change that depends on what the cart holds, which another window may have changed just now. */
  function change(agentId: string, plan: Plan, { readsFirst = false } = {}): Promise<CartOutcome> {
    const outcome = Promise.resolve(lastChanges.get(agentId)).then(() =>
      perform(agentId, plan, { readsFirst }),
    );
    lastChanges.set(agentId, outcome);
    return outcome;
  }

  function want(agentId: string, key: string, set: WantedQuantity | null) {
    const ofBot = new Map(wanted.get().get(agentId));
    if (set) ofBot.set(key, set);
    else ofBot.delete(key);
    wanted.set(new Map(wanted.get()).set(agentId, ofBot));
  }

  function setting(agentId: string, lines: CartLines, given: CartItem, quantity: number) {
    const held = cartLineOf(lines, given)?.item ?? given;
    // If the item has fewer options than the line, its price and picture may be those of another variant.
    const shown = given.options.length < held.options.length ? held : given;
    // The backend knows a line by its own spelling of the address and options.
    const item = { ...shown, offerUrl: held.offerUrl, options: held.options };
    return {
      shown: withQuantity(lines, given, quantity, clock.now()),
      send: () =>
        withLostWriteCheck(
          desktop.setCartItem({ agentId, item, quantity }),
          () => list(agentId),
          (now) => cartLineOf(now, item)?.quantity === quantity,
          session.accountScope(),
        ),
    };
  }

  function removing(agentId: string, lines: CartLines, items: readonly CartItem[]) {
    const gone = items.flatMap((item) => cartLineOf(lines, item)?.item ?? []);
    if (gone.length === 0) return 'unchanged';
    const keys = new Set(gone.map(cartItemKeyOf));
    return {
      shown: lines.filter((line) => !gone.includes(line.item)),
      send: () =>
        withLostWriteCheck(
          desktop.removeCartItems({ agentId, items: gone }),
          () => list(agentId),
          (now) => !now.some((line) => keys.has(cartItemKeyOf(line.item))),
          session.accountScope(),
        ),
    };
  }

  const cancelCheckout = (agentId: string, ids: readonly string[]) =>
    change(agentId, (lines) => ({
      async send() {
        let after = lines;
        for (const checkoutId of ids)
          after = await withLostWriteCheck(
            desktop.cancelCartCheckout({ agentId, checkoutId }),
            () => list(agentId),
            (now) => !now.some(isBeingBought),
            session.accountScope(),
          );
        await checkouts.forget(agentId, ids);
        return after;
      },
    }));
  /** Tries until it succeeds, since nobody else would try again before the next start. */
  async function freeAbandoned(agentId: string): Promise<void> {
    const account = session.accountScope();
    const taken = await checkouts.takeAbandoned(agentId);
    if (taken.length === 0) return;
    const free = async () => {
      const ids = await checkouts.stillAbandoned(agentId, taken);
      if (ids.length === 0 || account.aborted) return;
      const outcome = await cancelCheckout(agentId, ids);
      if (outcome.kind === 'failed') throw outcome.error;
    };
    // Only a change of accounts ends it early.
    await freeing.runWithRetry(free, account).catch(() => {});
    checkouts.giveBack(taken);
  }

  return {
    snapshotsFor: carts.snapshotsFor,
    reload: carts.refresh,
    wanted: wanted as CellView<WantedQuantities>,
    deliveries: deliveries as CellView<ReadonlyMap<string, CartDelivery>>,
    pickDelivery: (agentId: string, delivery: CartDelivery) =>
      deliveries.set(new Map(deliveries.get()).set(agentId, delivery)),

    /** Adds one more of the item. A repeat while that is on its way, or just after, changes nothing. */
    async add(agentId: string, item: CartItem): Promise<CartOutcome> {
      const key = `${agentId}/${cartItemKeyOf(item)}`;
      if (recentAdds.has(key)) return skipped('unchanged');
      recentAdds.add(key);
      const outcome = await change(
        agentId,
        (lines) =>
          addRefusalOf(lines, item) ??
          setting(agentId, lines, item, (cartLineOf(lines, item)?.quantity ?? 0) + 1),
        { readsFirst: true },
      );
      if (outcome.kind === 'landed')
        createDelayPolicy({ name: 'cart-repeat', delayMs: REPEAT_MS, clock }).arm(() =>
          recentAdds.delete(key),
        );
      else recentAdds.delete(key);
      return outcome;
    },
    /** Sends the first and the last of several quick changes. With 0, the line goes. */
    async setQuantity(agentId: string, item: CartItem, quantity: number): Promise<CartOutcome> {
      const key = cartItemKeyOf(item);
      const latest = () => wanted.get().get(agentId)?.get(key);
      let settled = { item, quantity };
      want(agentId, key, settled);
      const outcome = await change(agentId, (lines) => {
        const line = cartLineOf(lines, item);
        settled = latest() ?? settled;
        if (!latest() || (line?.quantity ?? 0) === settled.quantity) return 'unchanged';
        // The Bot buys as many as it was told. Of what is sold out, it buys none.
        if (line?.checkout?.isLocked && !line.isSoldOut) return 'unchanged';
        return settled.quantity === 0
          ? removing(agentId, lines, [item])
          : setting(agentId, lines, item, settled.quantity);
      });
      // Later presses stand until they are sent themselves.
      if (settled === latest()) want(agentId, key, null);
      return outcome;
    },
    remove: (agentId: string, items: readonly CartItem[]) =>
      change(agentId, (lines) => removing(agentId, lines, items)),
    /** `unchanged`: one of the lines isn't as the user has seen it, or is being paid for already. */
    startCheckout: (agentId: string, shown: CartLines, started: StartedCheckout) =>
      change(
        agentId,
        (lines) => {
          const held = shown.flatMap((line) => {
            const now = cartLineOf(lines, line.item);
            return now && isSameLine(now, line) && !isBeingBought(now) ? now.item : [];
          });
          if (held.length < shown.length) return 'unchanged';
          const isFree = !lines.some(isBeingBought);
          return {
            async send() {
              const earlier = isFree ? await checkouts.listOf(agentId) : [];
              await checkouts.note(agentId, started);
              const after = await checkouts.hold(agentId, started.id, () =>
                desktop.startCartCheckout({ agentId, items: held, checkoutId: started.id }),
              );
              // Only now are the earlier checkouts over: another window may have been first with one of them.
              await checkouts.forget(
                agentId,
                earlier.map(({ id }) => id),
              );
              return after;
            },
          };
        },
        { readsFirst: true },
      ),
    /** The checkouts that were begun on this computer. */
    startedCheckouts: checkouts.listOf,
    callOffCheckouts: checkouts.callOff,
    isCheckoutWanted: checkouts.isWanted,
    /** Frees the lines. The Bot has to know by then that it isn't to buy them. */
    cancelCheckout,

    refreshRead: carts.refreshRead,
    connect: carts.connect,
    noteReconnect: carts.noteReconnect,
    reset() {
      carts.reset();
      deliveries.set(new Map());
      wanted.set(new Map());
      lastChanges.clear();
      recentAdds.clear();
    },
    dispose: carts.dispose,
  };
}
