import { type Timestamp, timestampMs } from '@bufbuild/protobuf/wkt';
import { createClient, type Transport } from '@connectrpc/connect';
import { type Money, type PaymentMethodsEdge, ZellMoneyApproval } from '../../client/credits/prepaid.ts';
import type { Cent } from '../../../proto/prod_charger/types_pb.js';
import {
  type Cart as WireCart,
  Plans,
  type PurchaseState,
  PurchaseState_Status as Status,
  type Selection,
  type Subscription,
} from '../../../proto/orvo_build_billing/plans_pb.js';
import { CommerceBusinessError } from '../businessError.ts';
import type { Cart, PurchaseAnswer } from '../client/checkoutPath.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import type { PlanSelection, SubscriptionRow } from '../client/subscriptionRows.ts';
import { moneyFromMinorUnits } from '../money.ts';
import { setupActionOf, wireAddress } from './paymentMethodsEdge.ts';
import { asked } from './serviceFailures.ts';

const moneyOf = (cent: Cent | undefined, currencyCode: string): Money =>
  moneyFromMinorUnits(Number(cent?.val ?? 0n), currencyCode);
const msOf = (time: Timestamp | undefined): number => (time ? timestampMs(time) : 0);

/** What has to be in an answer. After one without it, nobody knows what was done. */
function required<T>(part: T | undefined): T {
  if (part === undefined)
    throw new CommerceBusinessError('TRANSPORT_FAILURE', 'The service’s reply is incomplete', {
      retriable: true,
    });
  return part;
}

function cartOf(wire: WireCart | undefined): Cart {
  const { cartId, expiresAt, total, currencyCode, taxInclusive, catalogVersion, isScheduled } =
    required(wire);
  return {
    cartId,
    taxInclusive,
    catalogVersion,
    expiresAt: msOf(expiresAt),
    total: moneyOf(total, currencyCode),
    ...(isScheduled && { changeSkuTiming: 'SCHEDULED' }),
  };
}

const statuses: Partial<Record<Status, PurchaseAnswer['status']>> = {
  [Status.PENDING]: 'PENDING',
  [Status.SUCCEEDED]: 'SUCCEEDED',
  [Status.FAILED]: 'FAILED',
};

function purchaseOf(wire: PurchaseState | undefined): PurchaseAnswer {
  const { purchaseId, status, subscriptionId, effectiveAt, clientSecret } = required(wire);
  return {
    purchaseId,
    status: required(statuses[status]),
    ...(subscriptionId && { subscriptionId }),
    ...(effectiveAt && { effectiveAt: timestampMs(effectiveAt) }),
    ...(clientSecret && { action: setupActionOf(clientSecret) }),
  };
}

const selectionOf = ({ skuId, pricingId, quantity }: Selection): PlanSelection => ({
  skuId,
  pricingId,
  quantity,
});

function subscriptionOf(wire: Subscription): SubscriptionRow {
  const { subscriptionId, status, catalogVersion, billingPlatform, selection, scheduledSelection } = wire;
  return {
    subscriptionId,
    status,
    catalogVersion,
    billingPlatform,
    items: selection ? [selectionOf(selection)] : [],
    components: [],
    startsAt: msOf(wire.startsAt),
    ...(wire.expiresAt && { expiresAt: timestampMs(wire.expiresAt) }),
    ...(wire.nextRecurringAt && { nextRecurringAt: timestampMs(wire.nextRecurringAt) }),
    ...(scheduledSelection && {
      scheduledChange: { ...selectionOf(scheduledSelection), effectiveAt: msOf(wire.scheduledAt) },
    }),
  };
}

/** Plans and all that a checkout of them needs, but for the payment methods. */
export function createPlansEdge(transport: Transport): Omit<CommerceEdge, keyof PaymentMethodsEdge> {
  const service = createClient(Plans, transport);
  const notServed = async (): Promise<never> => {
    throw new CommerceBusinessError('UNIMPLEMENTED', 'The service has no catalog', { retriable: false });
  };
  const purchase: CommerceEdge['acquire'] = async ({ payment, billingAddress, ...request }) => {
    const answer = await asked(
      service.purchase({
        ...request,
        payment:
          payment.kind === 'charge'
            ? { case: 'paymentMethodId', value: payment.paymentMethodId }
            : { case: 'storeProof', value: payment.proof },
        ...(billingAddress && { billingAddress: wireAddress(billingAddress) }),
      }),
    );
    return purchaseOf(answer.purchase);
  };
  return {
    capabilities: { authed: true },
    browse: notServed,
    adoptCheckoutSession: notServed,
    async createCheckoutSession({ country }) {
      const { sessionToken, expiresAt } = await asked(service.createCheckoutSession({ country }));
      return { sessionToken, expiresAt: msOf(expiresAt) };
    },
    async getCartForSession({ sessionToken, selections, platform }) {
      const request = { sessionToken, selections: [...selections], platform };
      return cartOf((await asked(service.createCart(request))).cart);
    },
    async prepareChangeSkuCart({ subscriptionId, country, idempotencyKey, skuId, pricingId, quantity }) {
      const selection = { skuId, pricingId, quantity };
      const request = { subscriptionId, selection, country, idempotencyKey };
      return cartOf((await asked(service.createPlanChangeCart(request))).cart);
    },
    async estimateTax({ cartId, billingAddress }) {
      const request = { cartId, billingAddress: wireAddress(billingAddress) };
      const { totals } = await asked(service.estimateTax(request));
      if (!totals) return undefined;
      const { currencyCode, subtotal, tax, total } = totals;
      return {
        subtotal: moneyOf(subtotal, currencyCode),
        tax: moneyOf(tax, currencyCode),
        total: moneyOf(total, currencyCode),
      };
    },
    async linkZellMoney({ exchangeId, paymentMethodId, idempotencyKey }) {
      const request = { exchangeId, accountToken: paymentMethodId, idempotencyKey };
      const { result } = await asked(service.linkZellMoney(request));
      switch (result.case) {
        case 'paymentMethodId':
          return { kind: 'attached', paymentMethodId: result.value };
        case 'exchangeId':
          return { kind: 'action-required', action: { kind: ZellMoneyApproval, exchangeId: result.value } };
        case undefined:
          return { kind: 'stalled' };
      }
    },
    acquire: purchase,
    async getAcquisitionStatus(purchaseId) {
      return purchaseOf((await asked(service.getPurchase({ purchaseId }))).purchase);
    },
    updateAcquisition: ({ paymentMethodId = '', storeProof, cartId, idempotencyKey, returnUrl }) =>
      purchase({
        cartId,
        idempotencyKey,
        payment:
          storeProof === undefined
            ? { kind: 'charge', paymentMethodId }
            : { kind: 'in-app-purchase', proof: storeProof },
        ...(returnUrl && { returnUrl }),
      }),
    async getSubscriptions() {
      return (await asked(service.listSubscriptions({}))).subscriptions.map(subscriptionOf);
    },
    async cancelSubscription(request) {
      const { effectiveAt } = await asked(service.cancelSubscription(request));
      return { kind: 'cancelled', effectiveAt: msOf(effectiveAt) };
    },
    async reinstateSubscription({ subscriptionId }) {
      const { renewsAt } = await asked(service.reinstateSubscription({ subscriptionId }));
      return { kind: 'reinstated', renewsAt: msOf(renewsAt) };
    },
    async payFailedRenewal(request) {
      const answer = purchaseOf((await asked(service.payFailedRenewal(request))).purchase);
      return answer.action ? { kind: 'action-required', action: answer.action } : { kind: 'paid' };
    },
  };
}
