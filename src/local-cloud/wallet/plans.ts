import { randomUUID } from 'node:crypto';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import {
  isTestStoreProof,
  setupSecretOf,
  type TestCard,
  type TestZellAccount,
  testZellAccountOfToken,
} from '../../foundation/model/payments/testCards.ts';
import {
  type Plans,
  PurchaseState_Status as Status,
  type PurchaseRequest,
} from '../../proto/orvo_build_billing/plans_pb.js';
import { cardsOf } from './cards.ts';
import { refusal } from './refusal.ts';
import { keeperOf, type WalletPlace } from './walletRecord.ts';

interface Selection {
  skuId: string;
  pricingId: string;
  quantity: number;
}

interface Cart {
  country: string;
  platform: string;
  selection: Selection;
  expiresAtMs: number;
  /** The subscription that the plan replaces. */
  replaces?: string;
}

interface Purchase {
  id: string;
  cartId: string;
  state: 'succeeded' | 'failed' | { pendingUntilMs: number };
  /** Set while the card's owner is asked. */
  clientSecret?: string;
  subscriptionId?: string;
  effectiveAtMs?: number;
}

interface Subscription {
  id: string;
  status: 'ACTIVE' | 'EXPIRING' | 'TERMINATED';
  selection: Selection;
  platform: string;
  startsAtMs: number;
  /** When it renews, or ends. */
  paidUntilMs: number;
  next?: Selection;
}

interface PlansRecord {
  /** The country, by the session's token. */
  sessions: Record<string, string>;
  carts: Record<string, Cart>;
  /** By the key of their requests. */
  purchases: Record<string, Purchase>;
  /** The keys of purchases, by the store's proof. */
  storeProofs: Record<string, string>;
  subscriptions: Subscription[];
  /** By the key of their first request. */
  exchanges: Record<string, { id: string; account: TestZellAccount; approvedAtMs: number }>;
  linked: string[];
  /** Renewals that were paid after all, by key; one whose payer is still asked has a secret. */
  renewals: Record<string, { id: string; clientSecret?: string }>;
}

const MINUTE_MS = 60_000;
const MONTH_MS = 30 * 24 * 60 * MINUTE_MS;
const SLOW_MS = 5000;
const CURRENCY = 'USD';
const CATALOG_VERSION = '1';
/** A month's price in cents. */
const prices: Readonly<Record<string, number>> = { lite: 500, pro: 2000, max: 20_000 };

/** Hundredths of a percent, by country or state. In the first list, prices contain the tax. */
const ratesWithin: Readonly<Record<string, number>> = { GB: 2000, DE: 1900, FR: 2000 };
const ratesOnTop: Readonly<Record<string, number>> = { CA: 725, NY: 888, WA: 650 };

function totalsOf(cents: number, country: string, state: string) {
  const within = ratesWithin[country];
  const tax =
    within === undefined
      ? Math.round((cents * (ratesOnTop[state] ?? 0)) / 10_000)
      : cents - Math.round((cents * 10_000) / (10_000 + within));
  const total = within === undefined ? cents + tax : cents;
  return {
    currencyCode: CURRENCY,
    subtotal: centsOf(total - tax),
    tax: centsOf(tax),
    total: centsOf(total),
  };
}

const centsOf = (cents: number) => ({ val: BigInt(cents) });
const priceOf = ({ skuId, quantity }: Selection): number => {
  const price = prices[skuId];
  if (!price) throw refusal('OFFER_UNAVAILABLE', 'This plan isn’t for sale.');
  return price * quantity;
};
const plain = ({ skuId, pricingId, quantity }: Selection): Selection => ({ skuId, pricingId, quantity });

/** The call was carried out, but its answer is lost. */
export const lostAnswer = () => new ConnectError('The connection was lost.', Code.Unavailable);

/** The partner's calls about plans. Whatever is paid for, nobody's money moves. */
export function planCalls({
  clock,
  placeOf,
}: {
  clock: Clock;
  placeOf(context: HandlerContext): WalletPlace;
}): ServiceImpl<typeof Plans> {
  const now = () => Math.round(clock.now());
  const recordFor = (context: HandlerContext): PlansRecord => {
    const record = keeperOf(placeOf(context)).keep<PlansRecord>('plans', () => ({
      sessions: {},
      carts: {},
      purchases: {},
      storeProofs: {},
      subscriptions: [],
      exchanges: {},
      linked: [],
      renewals: {},
    }));
    for (const purchase of Object.values(record.purchases))
      if (typeof purchase.state === 'object' && purchase.state.pendingUntilMs <= now())
        deliver(record, purchase);
    return record;
  };
  const addCart = (record: PlansRecord, cart: Omit<Cart, 'expiresAtMs'>) => {
    const cartId = `cart-${randomUUID()}`;
    const expiresAtMs = now() + 15 * MINUTE_MS;
    const cents = priceOf(cart.selection);
    record.carts[cartId] = { ...cart, expiresAtMs };
    return {
      cart: {
        cartId,
        currencyCode: CURRENCY,
        catalogVersion: CATALOG_VERSION,
        expiresAt: timestampFromMs(expiresAtMs),
        total: centsOf(cents),
        taxInclusive: cart.country in ratesWithin,
        isScheduled: isCheaper(record, cart),
      },
    };
  };
  const isCheaper = (
    { subscriptions }: PlansRecord,
    { replaces, selection }: Pick<Cart, 'replaces' | 'selection'>,
  ) => {
    const held = subscriptions.find(({ id }) => id === replaces);
    return held !== undefined && priceOf(selection) < priceOf(held.selection);
  };
  const deliver = (record: PlansRecord, purchase: Purchase) => {
    const { selection, platform, replaces } = record.carts[purchase.cartId]!;
    const held = record.subscriptions.find(({ id }) => id === replaces);
    purchase.state = 'succeeded';
    delete purchase.clientSecret;
    if (held && isCheaper(record, { selection, ...(replaces && { replaces }) })) {
      held.next = selection;
      Object.assign(purchase, { subscriptionId: held.id, effectiveAtMs: held.paidUntilMs });
      return;
    }
    if (held) held.status = 'TERMINATED';
    const id = `subscription-${randomUUID()}`;
    const dates = { startsAtMs: now(), paidUntilMs: now() + MONTH_MS };
    record.subscriptions.unshift({ id, status: 'ACTIVE', selection, platform, ...dates });
    purchase.subscriptionId = id;
  };
  const wirePurchase = ({ id, state, clientSecret, subscriptionId, effectiveAtMs }: Purchase) => ({
    purchase: {
      purchaseId: id,
      status: state === 'succeeded' ? Status.SUCCEEDED : state === 'failed' ? Status.FAILED : Status.PENDING,
      ...(clientSecret && { clientSecret }),
      ...(subscriptionId && { subscriptionId }),
      ...(effectiveAtMs && { effectiveAt: timestampFromMs(effectiveAtMs) }),
    },
  });
  /** How the payment behaves. Throws when nothing can be paid with it. */
  const kindOf = (context: HandlerContext, { payment }: Pick<PurchaseRequest, 'payment'>): TestCard => {
    if (payment.case === 'storeProof' && isTestStoreProof(payment.value)) return 'good';
    if (payment.case === 'paymentMethodId' && recordFor(context).linked.includes(payment.value))
      return 'good';
    const card = cardsOf(placeOf(context), now()).find(({ id }) => id === payment.value);
    if (!card) throw refusal('PAYMENT_METHOD_INVALID', 'There is no such payment method.');
    if (card.kind === 'no-funds')
      throw refusal('CARD_DECLINED', 'The bank declined.', {
        retriable: true,
        declineReason: 'INSUFFICIENT_FUNDS',
      });
    return card.kind;
  };
  const subscriptionOf = (context: HandlerContext, id: string) => {
    const held = recordFor(context).subscriptions.find((one) => one.id === id);
    if (!held || held.status === 'TERMINATED')
      throw refusal('SUBSCRIPTION_INVALID', 'There is no such subscription.');
    return held;
  };

  return {
    createCheckoutSession({ country }, context) {
      const sessionToken = randomUUID();
      recordFor(context).sessions[sessionToken] = country;
      return { sessionToken, expiresAt: timestampFromMs(now() + 30 * MINUTE_MS) };
    },
    createCart({ sessionToken, selections: [selection], platform }, context) {
      const record = recordFor(context);
      const country = record.sessions[sessionToken];
      if (!country) throw refusal('SESSION_INVALID', 'There is no such session.', { retriable: true });
      if (!selection) throw new ConnectError('Nothing was chosen.', Code.InvalidArgument);
      return addCart(record, { country, platform, selection: plain(selection) });
    },
    createPlanChangeCart({ subscriptionId, selection, country }, context) {
      if (!selection) throw new ConnectError('Nothing was chosen.', Code.InvalidArgument);
      const { platform } = subscriptionOf(context, subscriptionId);
      const cart = { country, platform, selection: plain(selection), replaces: subscriptionId };
      return addCart(recordFor(context), cart);
    },
    estimateTax({ cartId, billingAddress }, context) {
      const cart = recordFor(context).carts[cartId];
      if (!cart) throw refusal('CART_EXPIRED', 'There is no such cart.', { retriable: true });
      const { regionCode = cart.country, administrativeAreaCode = '' } = billingAddress ?? {};
      return { totals: totalsOf(priceOf(cart.selection), regionCode, administrativeAreaCode) };
    },
    linkZellMoney({ exchangeId, accountToken, idempotencyKey }, context) {
      const record = recordFor(context);
      const account = testZellAccountOfToken(accountToken);
      if (!account) throw refusal('ZELL_MONEY_UNAVAILABLE', 'There is no such account.', { retriable: true });
      if (account === 'no-answer') return {};
      const approvedAtMs = account === 'is-linked' ? 0 : now() + SLOW_MS;
      const exchange = (record.exchanges[idempotencyKey] ??= { id: randomUUID(), account, approvedAtMs });
      if (exchangeId && exchangeId !== exchange.id)
        throw refusal('ZELL_MONEY_EXCHANGE_UNKNOWN', 'There is no such request.', { retriable: true });
      if (exchange.account === 'never-approves' || exchange.approvedAtMs > now())
        return { result: { case: 'exchangeId', value: exchange.id } };
      const linked = `zell-money-${exchange.id}`;
      if (!record.linked.includes(linked)) record.linked.push(linked);
      return { result: { case: 'paymentMethodId', value: linked } };
    },
    purchase(request, context) {
      const record = recordFor(context);
      const { cartId, payment, billingAddress } = request;
      const isFromStore = payment.case === 'storeProof';
      const key = (isFromStore && record.storeProofs[payment.value]) || request.idempotencyKey;
      const known = record.purchases[key];
      if (known) return wirePurchase(known);
      const cart = record.carts[cartId];
      if (!cart || cart.expiresAtMs <= now())
        throw refusal('CART_EXPIRED', 'The cart has expired.', { retriable: true });
      if (Object.values(record.purchases).some((one) => one.cartId === cartId && one.state !== 'failed'))
        throw refusal('CART_ALREADY_CONSUMED', 'This cart has already been paid for.', { retriable: true });
      const { skuId } = cart.selection;
      const isHeld = record.subscriptions.some(
        ({ status, selection }) => status !== 'TERMINATED' && selection.skuId === skuId,
      );
      // Paid in another window, where the bank takes its time.
      const isComing = Object.values(record.purchases).some(
        ({ state, cartId: id }) => typeof state === 'object' && record.carts[id]?.selection.skuId === skuId,
      );
      if (isHeld || isComing) throw refusal('ALREADY_SUBSCRIBED', 'You already have this plan.');
      if (billingAddress && billingAddress.regionCode !== cart.country)
        throw refusal('BILLING_COUNTRY_MISMATCH', 'This offer is for another country.');
      const kind = kindOf(context, request);
      const isSlow = kind === 'slow-bank' || kind === 'asks-each-time';
      const purchase: Purchase = {
        id: `purchase-${randomUUID()}`,
        cartId,
        state: { pendingUntilMs: now() + SLOW_MS },
        ...(kind === 'asks-each-time' && { clientSecret: setupSecretOf(`${kind}/${randomUUID()}`) }),
      };
      record.purchases[key] = purchase;
      if (isFromStore) record.storeProofs[payment.value] = key;
      if (!isSlow) deliver(record, purchase);
      if (kind === 'lost-answer') throw lostAnswer();
      return wirePurchase(purchase);
    },
    getPurchase({ purchaseId }, context) {
      const purchase = Object.values(recordFor(context).purchases).find(({ id }) => id === purchaseId);
      if (!purchase) throw refusal('PURCHASE_UNKNOWN', 'There is no such purchase.');
      return wirePurchase(purchase);
    },
    listSubscriptions: (_, context) => ({
      subscriptions: recordFor(context)
        .subscriptions.filter(({ status }) => status !== 'TERMINATED')
        .map(({ id, status, selection, platform, startsAtMs, paidUntilMs, next }) => ({
          subscriptionId: id,
          status,
          selection,
          catalogVersion: CATALOG_VERSION,
          billingPlatform: platform,
          startsAt: timestampFromMs(startsAtMs),
          [status === 'EXPIRING' ? 'expiresAt' : 'nextRecurringAt']: timestampFromMs(paidUntilMs),
          ...(next && { scheduledSelection: next, scheduledAt: timestampFromMs(paidUntilMs) }),
        })),
    }),
    cancelSubscription({ subscriptionId }, context) {
      const held = subscriptionOf(context, subscriptionId);
      held.status = 'EXPIRING';
      delete held.next;
      return { effectiveAt: timestampFromMs(held.paidUntilMs) };
    },
    reinstateSubscription({ subscriptionId }, context) {
      const held = subscriptionOf(context, subscriptionId);
      held.status = 'ACTIVE';
      return { renewsAt: timestampFromMs(held.paidUntilMs) };
    },
    payFailedRenewal({ paymentMethodId, idempotencyKey: key }, context) {
      const { renewals } = recordFor(context);
      const state = ({ id: purchaseId, clientSecret }: { id: string; clientSecret?: string }) => ({
        purchase: {
          purchaseId,
          status: clientSecret ? Status.PENDING : Status.SUCCEEDED,
          ...(clientSecret && { clientSecret }),
        },
      });
      const known = renewals[key];
      if (known) {
        // A second request means that the card's owner has confirmed.
        delete known.clientSecret;
        return state(known);
      }
      const kind = kindOf(context, { payment: { case: 'paymentMethodId', value: paymentMethodId } });
      const renewal = {
        id: `renewal-${randomUUID()}`,
        ...(kind === 'asks-each-time' && { clientSecret: setupSecretOf(`${kind}/${randomUUID()}`) }),
      };
      renewals[key] = renewal;
      if (kind === 'lost-answer') throw lostAnswer();
      return state(renewal);
    },
  };
}
