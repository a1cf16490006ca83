import type { Clock } from '../../../foundation/clock.ts';
import { captureError } from '../../platform/errorReports.ts';
import { matchTopUpPurchase, settledPurchaseIds } from './matchTopUpPurchase.ts';
import type { OpenPurchase, OpenPurchases } from './openPurchases.ts';
import {
  type CheckoutHandoff,
  type Money,
  PREPAID_REFUSALS,
  type PrepaidEdge,
  type PrepaidWallet,
  type TopUpOutcome,
} from './prepaid.ts';
import { isServiceRefusal, PrepaidClientRefusal } from './prepaidRefusal.ts';

export type TopUpProgress =
  | { kind: 'started' | 'rejected'; amount: Money }
  | { kind: 'outcome'; outcome: TopUpOutcome }
  | { kind: 'handoff'; amount: Money; handoff: CheckoutHandoff };

export function withTopUpProgress(edge: PrepaidEdge, listener: (event: TopUpProgress) => void): PrepaidEdge {
  const { startInlineTopUp } = edge;
  return {
    ...edge,
    async topUp(purchase) {
      const { amount } = purchase;
      listener({ kind: 'started', amount });
      let outcome: TopUpOutcome;
      try {
        outcome = await edge.topUp(purchase);
      } catch (error) {
        listener({ kind: 'rejected', amount });
        throw error;
      }
      listener({ kind: 'outcome', outcome });
      return outcome;
    },
    ...(startInlineTopUp && {
      async startInlineTopUp(purchase) {
        const handoff = await startInlineTopUp(purchase);
        listener({ kind: 'handoff', amount: purchase.amount, handoff });
        return handoff;
      },
    }),
  };
}

/** A press that comes while a purchase runs gets that purchase's outcome. */
export function withOneTopUpAtATime(edge: PrepaidEdge): PrepaidEdge {
  let running: Promise<TopUpOutcome> | null = null;
  return {
    ...edge,
    topUp(purchase) {
      running ??= edge.topUp(purchase).finally(() => {
        running = null;
      });
      return running;
    },
  };
}

const isRefusal = (error: unknown): boolean =>
  error instanceof PrepaidClientRefusal || isServiceRefusal(error, PREPAID_REFUSALS);

/** The service may end a pass before its time. It then has done nothing, so the same call goes again with a new one. */
export function withFreshBearer(edge: PrepaidEdge, forgetBearer: () => void): PrepaidEdge {
  const again = async <T>(call: () => Promise<T>): Promise<T> => {
    try {
      return await call();
    } catch (error) {
      if (!isServiceRefusal(error, ['UNAUTHENTICATED'])) throw error;
      forgetBearer();
      return call();
    }
  };
  const { startInlineTopUp, paymentMethods: cards } = edge;
  const { searchAddresses, setPaymentMethodBillingAddress: setAddress } = cards ?? {};
  return {
    ...edge,
    ...(cards && {
      paymentMethods: {
        listPaymentMethods: () => again(cards.listPaymentMethods),
        getStripePublishableKey: () => again(cards.getStripePublishableKey),
        attachPaymentMethod: (request) => again(() => cards.attachPaymentMethod(request)),
        setDefaultPaymentMethod: (request) => again(() => cards.setDefaultPaymentMethod(request)),
        removePaymentMethod: (request) => again(() => cards.removePaymentMethod(request)),
        getPaymentMethodBillingAddress: (request) =>
          again(() => cards.getPaymentMethodBillingAddress(request)),
        ...(setAddress && { setPaymentMethodBillingAddress: (request) => again(() => setAddress(request)) }),
        ...(searchAddresses && { searchAddresses: (request) => again(() => searchAddresses(request)) }),
      },
    }),
    getWallet: () => again(edge.getWallet),
    topUp: (purchase) => again(() => edge.topUp(purchase)),
    setAutoTopUpRule: (rule) => again(() => edge.setAutoTopUpRule(rule)),
    ...(startInlineTopUp && { startInlineTopUp: (purchase) => again(() => startInlineTopUp(purchase)) }),
  };
}

/** By then the service has long ended any call, so a charge that left no trace never was one. */
const GIVEN_UP_AFTER_MS = { charge: 10 * 60_000, checkout: 24 * 3_600_000 };

export type PurchaseFate = { kind: 'succeeded' | 'failed'; id: string } | { kind: 'waiting' | 'lost' };

export function fateOf(
  purchase: OpenPurchase,
  wallet: PrepaidWallet,
  { claimedIds, nowMs }: { claimedIds: ReadonlySet<string>; nowMs: number },
): PurchaseFate {
  const match = matchTopUpPurchase(wallet, { ...purchase, claimedIds });
  if (match.kind !== 'pending') return match;
  const isOld = nowMs - purchase.startedAtMs > GIVEN_UP_AFTER_MS[purchase.kind];
  return { kind: isOld && match.id === undefined ? 'lost' : 'waiting' };
}

export interface PurchaseRecord {
  purchases: OpenPurchases;
  /** The account and the wallet that pay. */
  slot: string;
  wallet: string;
  claimedIds: ReadonlySet<string>;
  /** The row of the history belongs to a purchase that the user is told of. */
  claim(rowId: string): void;
  /** What became of a purchase that the user had to leave. */
  tellEnd(purchase: OpenPurchase, fate: PurchaseFate): void;
  clock: Clock;
  /** Whether the user still looks at this wallet. */
  isCurrent(): boolean;
}

/**
 * Charges at most once. The service knows no key by which it could tell a second attempt from a second purchase. So each
 * charge is noted before it is asked for, one whose answer is lost is looked up in the wallet's history, and until its
 * fate is known no other is begun.
 */
export function withoutDoubleCharges(edge: PrepaidEdge, record: PurchaseRecord): PrepaidEdge {
  const { purchases, slot, wallet, claimedIds, claim, tellEnd, clock, isCurrent } = record;
  const forget = async ({ id }: OpenPurchase) => {
    try {
      await purchases.remove(slot, id);
    } catch (error) {
      // The purchase is looked up once more, and then found to be over.
      captureError(error, { area: 'payments', level: 'warning' });
    }
  };
  const outcomeOf = (purchase: OpenPurchase, fate: PurchaseFate): TopUpOutcome => {
    const { amount, id } = purchase;
    if (fate.kind === 'succeeded') {
      claim(fate.id);
      return { kind: 'succeeded', amount };
    }
    return fate.kind === 'failed'
      ? { kind: 'failed', amount, code: 'CHARGE_FAILED', retriable: true }
      : { kind: 'processing', amount, reference: id };
  };
  const lookUp = async (purchase: OpenPurchase): Promise<TopUpOutcome> => {
    try {
      const now = await edge.getWallet();
      return outcomeOf(purchase, fateOf(purchase, now, { claimedIds, nowMs: clock.now() }));
    } catch {
      return outcomeOf(purchase, { kind: 'waiting' });
    }
  };

  const charge = async (order: Parameters<PrepaidEdge['topUp']>[0]): Promise<TopUpOutcome> => {
    const before = await edge.getWallet();
    const { amount } = order;
    for (const earlier of await openCharges()) {
      const fate = fateOf(earlier, before, { claimedIds, nowMs: clock.now() });
      const outcome = outcomeOf(earlier, fate);
      if (fate.kind === 'waiting') return outcome;
      await forget(earlier);
      // Most likely this press was meant to repeat that one.
      const isRepeated = earlier.amount.unitMicros === amount.unitMicros;
      if (fate.kind === 'succeeded' && isRepeated) return outcome;
      if (!isRepeated && isCurrent()) tellEnd(earlier, fate);
    }

    const own: OpenPurchase = {
      id: crypto.randomUUID(),
      kind: 'charge',
      wallet,
      amount,
      knownIds: settledPurchaseIds(before, amount),
      startedAtMs: clock.now(),
    };
    await purchases.put(slot, own);
    let outcome: TopUpOutcome;
    try {
      outcome = await edge.topUp(order);
    } catch (error) {
      if (isRefusal(error)) {
        await forget(own);
        throw error;
      }
      outcome = await lookUp(own);
    }
    if (outcome.kind === 'processing' || outcome.kind === 'invoice') {
      // The service may have gone on with a purchase of another amount.
      const knownIds = settledPurchaseIds(before, outcome.amount);
      const kind = outcome.kind === 'invoice' ? 'checkout' : 'charge';
      await purchases.put(slot, { ...own, kind, amount: outcome.amount, knownIds }).catch(() => {});
    } else if (isCurrent()) {
      await forget(own);
    }
    return outcome;
  };
  const openCharges = async () =>
    (await purchases.list(slot)).filter((one) => one.wallet === wallet && one.kind === 'charge');

  return {
    ...edge,
    topUp: (order) =>
      navigator.locks.request(`tamb-top-up/${slot}/${wallet}`, { ifAvailable: true }, async (lock) => {
        if (lock) return charge(order);
        // Another window is at it.
        const [running] = await openCharges();
        return { kind: 'processing', amount: running?.amount ?? order.amount, reference: running?.id ?? '' };
      }),
  };
}
