import { CommerceBusinessError } from '../businessError.ts';
import {
  type Cart,
  type ChargeRequest,
  MethodAddressUse,
  type PaymentChoice,
} from '../client/checkoutPath.ts';
import type { Attempt } from './attempt.ts';
import type { CheckoutState } from './checkoutState.ts';

/** The ids of new payment methods, by what was entered. */
export type SavedIds = ReadonlyMap<string, string>;

/** Whether the payment is only tried again. */
export const isSamePayment = (attempt: Attempt, payment: PaymentChoice, savedIds: SavedIds): boolean =>
  payment.kind === 'in-app-purchase'
    ? attempt.storeProof === payment.proof
    : attempt.storeProof === undefined &&
      attempt.paymentMethodId === (savedIds.get(payment.paymentMethodId) ?? payment.paymentMethodId);

/**
 * Fixes what the buyer pays with and is billed by. An attempt that is tried again keeps its keys. A different one keeps
 * only the charge's key, while nobody knows what became of that charge.
 */
export function nextAttempt(
  payment: PaymentChoice,
  deps: {
    platform: string;
    cart: Cart;
    state: CheckoutState;
    before: Attempt | undefined;
    savedIds: SavedIds;
  },
): Attempt {
  const { platform, cart, state, before, savedIds } = deps;
  const { billingEmail, businessDetails, selections } = state;
  const same = before && isSamePayment(before, payment, savedIds) ? before : undefined;
  const earlier = same ?? (before?.cartId ? before : undefined);
  const common = {
    platform,
    attachKey: same?.attachKey ?? crypto.randomUUID(),
    attemptKey: earlier?.attemptKey ?? crypto.randomUUID(),
    rounds: same?.rounds ?? 0,
    expected: {
      total: cart.total,
      expiresAt: cart.expiresAt,
      ...(selections[0] && { pricingId: selections[0].pricingId }),
    },
    ...(billingEmail && { billingEmail }),
    ...(earlier?.cartId && { cartId: earlier.cartId }),
    ...(same?.purchaseId && { purchaseId: same.purchaseId }),
  };
  if (payment.kind === 'in-app-purchase')
    return { ...common, paymentMethodId: '', storeProof: payment.proof };
  const { paymentMethodId, methodAddress, isNew = false } = payment;
  const quoted = methodAddress?.use === MethodAddressUse.Quoted ? methodAddress : undefined;
  const address = quoted?.address ?? state.billingAddress ?? methodAddress?.address;
  const savedId = savedIds.get(paymentMethodId);
  return {
    ...common,
    paymentMethodId: savedId ?? paymentMethodId,
    isNew: isNew && savedId === undefined,
    ...(address && { billingAddress: { ...address, addressLines: [...(address.addressLines ?? [])] } }),
    ...(quoted && { addressFromMethod: true, quotedTotals: quoted.totals }),
    ...(businessDetails && { businessDetails }),
  };
}

/** What the buyer has chosen, for another try. */
export const choiceOf = ({ storeProof, paymentMethodId, isNew = false }: Attempt): PaymentChoice =>
  storeProof === undefined
    ? { kind: 'charge', paymentMethodId, isNew }
    : { kind: 'in-app-purchase', proof: storeProof };

/** The charge as it goes to the service, the same each time. */
export function chargeOf(attempt: Attempt | undefined, returnUrl: string | undefined): ChargeRequest {
  if (!attempt?.cartId)
    throw new CommerceBusinessError(
      'RESUME_STATE_LOST',
      'resume needs the cart and attempt key of the charge',
      { retriable: false },
    );
  const { cartId, attemptKey, storeProof, paymentMethodId, billingAddress, billingEmail } = attempt;
  return {
    cartId,
    idempotencyKey: attemptKey,
    payment:
      storeProof === undefined
        ? { kind: 'charge', paymentMethodId }
        : { kind: 'in-app-purchase', proof: storeProof },
    ...(billingAddress && { billingAddress }),
    ...(billingEmail && { billingEmail }),
    ...(returnUrl && { returnUrl }),
  };
}
