import { CommerceBusinessError } from '../businessError.ts';
import type { ChargeRequest, CheckoutPath, PurchaseAnswer } from '../client/checkoutPath.ts';
import { isRefusal, isSessionRefusal, rulesOutEarlierRequest } from './refusals.ts';

/** A payment that its buyer has declined here may be confirmed in another window. */
const TRIES_AFTER_DECLINE = 5;

export interface ChargeCalls {
  /** Resolves once the service has taken the charge, however often it has to be sent. */
  send(
    request: ChargeRequest,
    how: {
      /** The charge may have been made before. */
      wasSent: boolean;
      onLost(): void;
      /** The service has refused, and nothing was charged under this key. */
      onNothingCharged(): void;
      signal: AbortSignal;
    },
  ): Promise<PurchaseAnswer>;
  /** Resolves once it is known what became of a purchase. */
  follow(
    purchaseId: string,
    request: ChargeRequest,
    how: { isDeclined: boolean; signal: AbortSignal },
  ): Promise<PurchaseAnswer>;
  ask(purchaseId: string, request: ChargeRequest): Promise<PurchaseAnswer>;
}

/** The calls about a charge, which are the same each time. */
export function createChargeCalls(
  path: Pick<CheckoutPath, 'settle' | 'resume'>,
  pause: (attempts: number, signal: AbortSignal) => Promise<void>,
): ChargeCalls {
  const ask: ChargeCalls['ask'] = (purchaseId, { cartId, idempotencyKey, payment }) =>
    path.resume({ purchaseId, cartId, idempotencyKey, payment });
  return {
    ask,
    async send(request, { wasSent, onLost, onNothingCharged, signal }) {
      for (let tries = 1; ; tries++) {
        try {
          return await path.settle(request);
        } catch (error) {
          signal.throwIfAborted();
          if (isRefusal(error)) {
            if ((tries === 1 && !wasSent) || rulesOutEarlierRequest(error)) onNothingCharged();
            throw error;
          }
        }
        onLost();
        await pause(tries, signal);
      }
    },
    async follow(purchaseId, request, { isDeclined, signal }) {
      for (let polls = 1; ; polls++) {
        if (polls > 1) await pause(polls - 1, signal);
        try {
          const answer = await ask(purchaseId, request);
          signal.throwIfAborted();
          if (answer.status !== 'PENDING') return answer;
        } catch (error) {
          signal.throwIfAborted();
          const isFinal = isRefusal(error) && (!error.retriable || isSessionRefusal(error.code));
          if (isFinal && !isDeclined) throw error;
        }
        if (isDeclined && polls === TRIES_AFTER_DECLINE)
          throw new CommerceBusinessError('ACTION_UNSETTLED', 'the buyer has not confirmed the payment', {
            retriable: true,
          });
      }
    },
  };
}
