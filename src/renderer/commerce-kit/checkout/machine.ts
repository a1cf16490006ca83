import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type {
  AttachAnswer,
  AttachRequest,
  BillingAddress,
  Money,
  SetupAction,
} from '../../client/payments/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutMachine, CheckoutSnapshot } from '../client/checkoutHandle.ts';
import type {
  Cart,
  ChargeRequest,
  CheckoutPath,
  PaymentChoice,
  PurchaseAnswer,
} from '../client/checkoutPath.ts';
import { type BusinessDetails, normalizeBusinessDetails } from './businessDetails.ts';
import { type CheckoutFailure, failureOf, isDetailsRefusal, isRefusal } from './refusals.ts';

const TAX_MS = 10_000;
const MOST_ROUNDS = 5;
const FAILED = 'PAYMENT_FAILED';
/** A payment that its owner has declined may have gone through in another window. */
const TRIES_AFTER_DECLINE = 5;

export interface CheckoutState extends CheckoutSnapshot {
  status:
    | 'idle'
    | 'mintingCart'
    | 'cartReady'
    | 'submitting'
    | 'requiresAction'
    | 'polling'
    | 'succeeded'
    | 'failed';
  cart: Cart | undefined;
  /** Pressed before the cart was there. */
  submitQueued: boolean;
  /** What the buyer has to correct before the payment can go. */
  submitRefused: CheckoutFailure | undefined;
  billingAddress: BillingAddress | undefined;
  taxEstimate:
    | { status: 'pending' }
    | { status: 'ready'; estimate: Money }
    | { status: 'error'; error: CheckoutFailure }
    | undefined;
  purchaseId: string | undefined;
  error: CheckoutFailure | undefined;
}

export type CheckoutInput =
  /** Makes the cart, or another one. */
  | { type: 'start' }
  | { type: 'bill'; billingAddress: BillingAddress; businessDetails?: BusinessDetails }
  | { type: 'confirm'; payment: PaymentChoice }
  /** From a page or an app where something had to be confirmed. */
  | { type: 'return' }
  | { type: 'cancel' };

export interface CheckoutOptions {
  path: CheckoutPath;
  platform: string;
  /** Whether nobody else is paying just now. */
  claimPayment(): boolean;
  attachPaymentMethod(request: AttachRequest): Promise<AttachAnswer>;
  /** Asks the buyer. `unfinished`: they are elsewhere, and will come back. */
  handleAction?(action: SetupAction): Promise<'done' | 'declined' | 'unfinished'>;
  writeBusinessDetails?(request: { paymentMethodId: string } & BusinessDetails): Promise<void>;
  estimateTax?(request: { cartId: string; billingAddress: BillingAddress }): Promise<Money | undefined>;
  clock?: Clock;
}

/** The keys by which the service knows a second request for what it is. */
interface Attempt {
  /** Of the payment method as it was chosen. */
  chosenId: string;
  chargeKey: string;
  attachKey: string;
}

/**
 * One purchase, from the cart to the end of its payment. A charge whose answer is lost goes again under its own key until
 * the service has answered, so nobody pays twice.
 */
export function createCheckoutMachine(
  options: CheckoutOptions,
): CheckoutMachine<CheckoutState, CheckoutInput> {
  const { path, platform, claimPayment, attachPaymentMethod, handleAction, clock = realClock } = options;
  const waits = createRetryPolicy({
    name: 'checkout',
    ...{ initialDelayMs: 500, maxDelayMs: 10_000, mode: 'until-signal', clock },
  });
  const soon = createDeadlinePolicy({ name: 'tax-estimate', timeoutMs: TAX_MS, clock });
  const listeners = new Set<() => void>();
  let snapshot: CheckoutState = {
    status: 'idle',
    cart: undefined,
    submitQueued: false,
    submitRefused: undefined,
    billingAddress: undefined,
    taxEstimate: undefined,
    purchaseId: undefined,
    paymentPending: false,
    error: undefined,
  };
  let businessDetails: BusinessDetails | undefined;
  let run = new AbortController();
  let attempt: Attempt | null = null;
  let queued: PaymentChoice | null = null;
  let estimates = 0;
  const returns = new Set<() => void>();

  const publish = (changes: Partial<CheckoutState>) => {
    snapshot = { ...snapshot, ...changes };
    for (const listener of [...listeners]) listener();
  };
  const pause = (attempts: number, signal: AbortSignal) => waits.schedule(attempts, signal).elapsed;
  /** Ends whatever ran before. */
  const begin = async (
    recovery: CheckoutFailure['recovery'],
    work: (signal: AbortSignal) => Promise<void>,
  ) => {
    run.abort();
    run = new AbortController();
    const { signal } = run;
    try {
      await work(signal);
    } catch (error) {
      if (signal.aborted) return;
      // A purchase that was begun may still go through, and keeps its key.
      if (isRefusal(error) && (snapshot.purchaseId === undefined || error.code === FAILED)) attempt = null;
      const failure = failureOf(error, recovery);
      publish(
        isDetailsRefusal(error)
          ? { status: 'cartReady', submitRefused: failure, paymentPending: false }
          : { status: 'failed', error: failure, paymentPending: false },
      );
    }
  };

  const mint = (isFresh: boolean) =>
    begin('re-mint-cart', async (signal) => {
      publish({ status: 'mintingCart', cart: undefined, error: undefined, taxEstimate: undefined });
      const cart = await path.mint(isFresh, signal);
      signal.throwIfAborted();
      publish({ status: 'cartReady', cart, submitQueued: false });
      void estimateTax();
      const payment = queued;
      queued = null;
      if (payment) void submit(payment);
    });

  const estimateTax = async () => {
    const { cart, billingAddress } = snapshot;
    if (!options.estimateTax || !cart || !billingAddress) return;
    const own = ++estimates;
    const show = (taxEstimate: CheckoutState['taxEstimate']) => {
      if (own === estimates && snapshot.cart === cart) publish({ taxEstimate });
    };
    show({ status: 'pending' });
    try {
      const ask = options.estimateTax;
      const estimate = await soon.run(() => ask({ cartId: cart.cartId, billingAddress }));
      show(estimate && { status: 'ready', estimate });
    } catch (error) {
      show({ status: 'error', error: failureOf(error, undefined) });
    }
  };

  const act = async (action: SetupAction, signal: AbortSignal): Promise<'done' | 'declined'> => {
    publish({ status: 'requiresAction' });
    if (!handleAction) throw refusal('ACTION_UNHANDLED', 'nobody can ask the buyer here');
    const outcome = await handleAction(action);
    signal.throwIfAborted();
    if (outcome !== 'unfinished') return outcome;
    await new Promise<void>((resolve) => returns.add(resolve));
    signal.throwIfAborted();
    return 'done';
  };

  const attach = async (chosen: PaymentChoice, key: string, signal: AbortSignal): Promise<string> => {
    const { billingAddress } = snapshot;
    if (!billingAddress)
      throw refusal('ADDRESS_REQUIRED', 'the new payment method carries no billing address');
    const request = { paymentMethodId: chosen.paymentMethodId, idempotencyKey: key, billingAddress };
    for (let round = 0; round <= MOST_ROUNDS; round++) {
      if (round > 1) await pause(round - 1, signal);
      const answer = await attachPaymentMethod(request);
      signal.throwIfAborted();
      if (answer.kind === 'attached') return answer.paymentMethodId;
      if ((await act(answer.action, signal)) === 'declined') break;
      publish({ status: 'submitting' });
    }
    throw refusal('ACTION_UNSETTLED', 'the buyer has not confirmed the payment method');
  };

  const charge = async (request: ChargeRequest, signal: AbortSignal): Promise<PurchaseAnswer> => {
    for (let tries = 1; ; tries++) {
      try {
        return await path.settle(request);
      } catch (error) {
        if (isRefusal(error)) throw error;
      }
      publish({ status: 'polling' });
      await pause(tries, signal);
    }
  };
  const settled = async (first: PurchaseAnswer, request: ChargeRequest, signal: AbortSignal) => {
    const { purchaseId, action } = first;
    const isDeclined = action !== undefined && (await act(action, signal)) === 'declined';
    let answer = first;
    for (let polls = 1; answer.status === 'PENDING'; polls++) {
      publish({ status: 'polling', purchaseId });
      if (isDeclined && polls > TRIES_AFTER_DECLINE)
        throw refusal('ACTION_UNSETTLED', 'the buyer has not confirmed the payment');
      await pause(polls, signal);
      try {
        answer = await path.resume({ ...request, purchaseId });
      } catch (error) {
        if (isRefusal(error) && !error.retriable) throw error;
      }
    }
    return answer;
  };

  const submit = (payment: PaymentChoice) =>
    begin(platform === 'PAYPAL' ? 're-mint-cart' : 'retry-payment', async (signal) => {
      const { cart, billingAddress } = snapshot;
      if (!cart || (!attempt && cart.expiresAt <= clock.now()))
        throw new CommerceBusinessError('CART_EXPIRED', 'the cart has expired', { retriable: true });
      if (!claimPayment())
        throw new CommerceBusinessError(
          'PAYMENT_PENDING',
          'another checkout payment must be reconciled first',
          { retriable: false },
        );
      const { paymentMethodId: chosenId, isNew } = payment;
      if (attempt?.chosenId !== chosenId)
        attempt = { chosenId, chargeKey: crypto.randomUUID(), attachKey: crypto.randomUUID() };
      const { chargeKey, attachKey } = attempt;
      publish({ status: 'submitting', purchaseId: undefined, error: undefined, submitRefused: undefined });

      const paymentMethodId = isNew ? await attach(payment, attachKey, signal) : chosenId;
      if (businessDetails) await options.writeBusinessDetails?.({ paymentMethodId, ...businessDetails });
      signal.throwIfAborted();
      publish({ paymentPending: true });
      const request = {
        cartId: cart.cartId,
        idempotencyKey: chargeKey,
        payment: { paymentMethodId },
        ...(billingAddress && { billingAddress }),
      };
      const answer = await settled(await charge(request, signal), request, signal);
      if (answer.status === 'FAILED') throw refusal(FAILED, 'the payment did not go through');
      publish({ status: 'succeeded', paymentPending: false, purchaseId: answer.purchaseId });
    });

  return {
    getSnapshot: () => snapshot,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    send(input) {
      const { status } = snapshot;
      const isPaying = status === 'submitting' || status === 'requiresAction' || status === 'polling';
      switch (input.type) {
        case 'start':
          if (!isPaying) void mint(status !== 'idle');
          return;
        case 'bill':
          businessDetails = normalizeBusinessDetails(input.businessDetails ?? {});
          publish({ billingAddress: input.billingAddress });
          return void estimateTax();
        case 'confirm':
          if (isPaying || status === 'succeeded') return;
          if (status !== 'mintingCart') return void submit(input.payment);
          queued = input.payment;
          return publish({ submitQueued: true });
        case 'return':
          for (const resume of returns) resume();
          return returns.clear();
        case 'cancel':
          run.abort();
          publish({ status: 'idle', cart: undefined, submitQueued: false });
      }
    },
    dispose() {
      run.abort();
      listeners.clear();
    },
  };
}

const refusal = (code: string, message: string) =>
  new CommerceBusinessError(code, message, { retriable: true });
