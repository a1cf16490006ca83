import { CommerceBusinessError } from '../businessError.ts';
import type {
  Cart,
  ChargeRequest,
  CheckoutPath,
  PurchaseAnswer,
  ResumeRequest,
} from '../client/checkoutPath.ts';
import type { CommerceClient } from '../client/commerceClient.ts';
import type { CheckoutSession, CommerceEdge, PlanChangeRequest } from '../client/commerceEdge.ts';
import type { PlanSelection } from '../client/subscriptionRows.ts';
import { isCartExpiry, isRefusal } from './refusals.ts';

const reviewRequired = (message: string) =>
  new CommerceBusinessError('OFFER_REVIEW_REQUIRED', message, { retriable: false });

/** Buys what a checkout session offers. */
export function createSessionCheckoutPath(options: {
  edge: Pick<CommerceEdge, 'getCartForSession' | 'acquire' | 'getAcquisitionStatus'>;
  selections: readonly PlanSelection[];
  platform: string;
  getSessionToken(isFresh: boolean): Promise<string>;
  /** An offer that the buyer has seen, and that no other may silently replace. */
  preparedSession?: Pick<CheckoutSession, 'sessionToken' | 'expiresAt'>;
  /** The id of the journey that led here. */
  fid?: string;
}): CheckoutPath {
  const { edge, selections, platform, getSessionToken, preparedSession: prepared, fid } = options;
  const hasExpired = () => prepared !== undefined && prepared.expiresAt <= Date.now();
  return {
    async mint(isFresh, signal) {
      signal.throwIfAborted();
      if (prepared && (isFresh || hasExpired()))
        throw reviewRequired('the prepared offer must be reviewed again');
      const sessionToken = prepared?.sessionToken ?? (await getSessionToken(isFresh));
      signal.throwIfAborted();
      if (hasExpired()) throw reviewRequired('the prepared offer expired before cart creation');
      const copies = selections.map((selection) => ({ ...selection }));
      return edge.getCartForSession({ sessionToken, selections: copies, platform, ...(fid && { fid }) });
    },
    settle: (request) => edge.acquire(request),
    async resume({ purchaseId }) {
      try {
        return await edge.getAcquisitionStatus(purchaseId);
      } catch (error) {
        if (isRefusal(error) && (!error.retriable || isCartExpiry(error.code))) throw error;
        return { status: 'PENDING', purchaseId };
      }
    },
  };
}

const notServed = (what: string) =>
  new CommerceBusinessError('UNIMPLEMENTED', `${what} is not available on this edge`, { retriable: false });

/** Changes the buyer's plan to another one. */
export function createPlanChangePath(
  { edge, recordSwitch }: Pick<CommerceClient, 'edge' | 'recordSwitch'>,
  change: PlanChangeRequest,
): CheckoutPath {
  let cart: Cart | undefined;
  const update = async (request: ResumeRequest | ChargeRequest): Promise<PurchaseAnswer> => {
    if (!edge.updateAcquisition) throw notServed('change-sku execute');
    const { cartId, idempotencyKey, payment } = request;
    const { subscriptionId, skuId, pricingId, quantity, platform } = change;
    const returnUrl = 'returnUrl' in request ? request.returnUrl : undefined;
    const answer = await edge.updateAcquisition({
      subscriptionId,
      cartId,
      idempotencyKey,
      ...(payment.kind === 'charge'
        ? { paymentMethodId: payment.paymentMethodId }
        : { storeProof: payment.proof }),
      ...(returnUrl && { returnUrl }),
    });
    const selection = { skuId, pricingId, quantity };
    recordSwitch({ answer, subscriptionId, selection, cart: cart ?? {}, platform });
    return answer;
  };
  return {
    async mint() {
      if (!edge.prepareChangeSkuCart) throw notServed('change-sku quote');
      cart = await edge.prepareChangeSkuCart({ ...change, idempotencyKey: crypto.randomUUID() });
      return cart;
    },
    settle: update,
    resume: update,
  };
}
