import { realClock } from '../../../foundation/clock.ts';
import { setupIntentOf } from '../../../foundation/model/payments/testCards.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { isEmailAddress } from '../../../foundation/validate/emailAddress.ts';
import { type BillingAddress, type SetupAction, ZellMoneyApproval } from '../../client/payments/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutMachine } from '../client/checkoutHandle.ts';
import {
  type Cart,
  type ChargeRequest,
  MethodAddressUse,
  type PaymentChoice,
  type PurchaseAnswer,
  type Totals,
} from '../client/checkoutPath.ts';
import { moneyEqual } from '../money.ts';
import type { Attempt } from './attempt.ts';
import { normalizeBusinessDetails } from './businessDetails.ts';
import type { ActionOutcome, CheckoutInput, CheckoutOptions, CheckoutState } from './checkoutState.ts';
import {
  type CheckoutFailure,
  EMAIL_REQUIRED,
  endsOffer,
  failureOf,
  isDetailsRefusal,
  isRefusal,
  isSessionRefusal,
  isZellMoneyRefusal,
  rulesOutCharge,
} from './refusals.ts';
import { createWakes } from './wakes.ts';
import { linkZellMoney } from './zellMoney.ts';

const TAX_MS = 10_000;
const MOST_ROUNDS = 5;
/** A payment that its buyer has declined here may be confirmed in another window. */
const TRIES_AFTER_DECLINE = 5;

const refusal = (code: string, message: string, retriable = true) =>
  new CommerceBusinessError(code, message, { retriable });

export const isTaxInclusive = ({ taxBehavior, taxInclusive }: Pick<Cart, 'taxBehavior' | 'taxInclusive'>) =>
  taxBehavior === 'inclusive' || taxInclusive === true;

/**
 * One purchase, from the cart to the end of its payment. Its attempt holds the key of the charge, and lasts until the
 * service has said what became of it. Whatever is pressed, lost or loaded anew meanwhile goes under that key, so nobody
 * pays twice.
 */
export function createCheckoutMachine(
  options: CheckoutOptions,
): CheckoutMachine<CheckoutState, CheckoutInput> {
  const { path, platform, selections, claimPayment, preparedSession, clock = realClock } = options;
  const waits = createRetryPolicy({
    name: 'checkout',
    ...{ initialDelayMs: 500, maxDelayMs: 10_000, mode: 'until-signal', clock },
  });
  const soon = createDeadlinePolicy({ name: 'tax-estimate', timeoutMs: TAX_MS, clock });
  const wakes = createWakes(clock);
  const listeners = new Set<() => void>();

  let attempt = options.resume;
  let isResumed = attempt !== undefined;
  let run = new AbortController();
  let queued: PaymentChoice | undefined;
  let lastChoice: PaymentChoice | undefined;
  let estimates = 0;
  /** The ids of new payment methods, by what was entered. */
  const savedIds = new Map<string, string>();

  let snapshot: CheckoutState = {
    status: 'idle',
    selections,
    cart: undefined,
    cartRevision: 0,
    taxInclusive: false,
    taxEstimate: undefined,
    billingAddress: attempt?.billingAddress,
    billingEmail: attempt?.billingEmail,
    collectBillingEmail: options.collectBillingEmail ?? false,
    businessDetails: attempt?.businessDetails,
    submitQueued: false,
    submitRefused: undefined,
    chargeSubmitted: false,
    inAppPurchasePending: false,
    inFlightFrom: undefined,
    quotedCharge: undefined,
    purchaseId: undefined,
    paymentPending: false,
    error: undefined,
    redirectResume: attempt,
  };
  const publish = (changes: Partial<CheckoutState>) => {
    snapshot = { ...snapshot, ...changes, redirectResume: attempt };
    for (const listener of [...listeners]) listener();
  };
  const note = (changes: Partial<Attempt>) => {
    attempt = { ...attempt!, ...changes };
    publish({});
    return attempt;
  };
  const pause = (attempts: number, signal: AbortSignal) => waits.schedule(attempts, signal).elapsed;

  /** Ends whatever ran before. */
  const begin = async (work: (signal: AbortSignal) => Promise<void>) => {
    run.abort();
    run = new AbortController();
    const { signal } = run;
    try {
      await work(signal);
    } catch (error) {
      if (!signal.aborted) fail(error, signal);
    }
  };

  const fail = (error: unknown, signal: AbortSignal) => {
    const isMinting = snapshot.status === 'mintingCart';
    const failure = failureOf(error, isMinting || platform === 'PAYPAL' ? 're-mint-cart' : 'retry-payment');
    const { code } = failure;
    const isPending = attempt?.purchaseId !== undefined;
    const over = { submitQueued: false, inAppPurchasePending: false, paymentPending: isPending };
    if (isDetailsRefusal(failure)) {
      attempt = undefined;
      return publish({ ...over, status: 'cartReady', submitRefused: failure });
    }
    if (isZellMoneyRefusal(code)) {
      // The account has to be approved anew.
      attempt = undefined;
      savedIds.clear();
    }
    const isOfferOver = preparedSession !== undefined && !isPending && endsOffer(code);
    if (isSessionRefusal(code) && !isMinting && !isPending && !isOfferOver && lastChoice?.kind === 'charge')
      return void mint(true, failure);
    if (isOfferOver) delete failure.recovery;
    publish({ ...over, status: 'failed', error: failure });
    if (isPending) void watch(signal);
  };

  const mint = (isFresh: boolean, cause?: CheckoutFailure) =>
    begin(async (signal) => {
      publish({
        ...{ status: 'mintingCart', cart: undefined, error: undefined, submitRefused: cause },
        ...{ taxEstimate: undefined, quotedCharge: undefined, purchaseId: undefined },
        ...{ chargeSubmitted: false, inFlightFrom: undefined, paymentPending: false },
      });
      takeCart(await path.mint(isFresh, signal), signal);
      const payment = queued;
      queued = undefined;
      if (payment) void submit(payment);
    });
  const takeCart = (cart: Cart, signal: AbortSignal) => {
    signal.throwIfAborted();
    const cartRevision = snapshot.cartRevision + 1;
    const taxInclusive = isTaxInclusive(cart);
    publish({ status: 'cartReady', cart, cartRevision, taxInclusive, submitQueued: false });
    void estimateTax();
  };

  const estimateTaxAt = async (billingAddress: BillingAddress): Promise<Totals | undefined> => {
    const { cart } = snapshot;
    const ask = options.estimateTax;
    if (!ask || !cart) return undefined;
    try {
      return await soon.run(() => ask({ cartId: cart.cartId, billingAddress }));
    } catch (error) {
      throw error instanceof DeadlineExceededError ? new Error('tax estimate timed out') : error;
    }
  };
  const estimateTax = async () => {
    const { cartRevision, cart, billingAddress } = snapshot;
    const own = ++estimates;
    const show = (taxEstimate: CheckoutState['taxEstimate']) => {
      if (own === estimates && snapshot.cartRevision === cartRevision) publish({ taxEstimate });
    };
    if (!options.estimateTax || !cart || !billingAddress) return show(undefined);
    show({ status: 'pending' });
    try {
      const estimate = await estimateTaxAt(billingAddress);
      show(estimate && { status: 'ready', estimate });
    } catch (error) {
      show({ status: 'error', error: failureOf(error, undefined) });
    }
  };

  /** Asks the buyer, and says what came of it. */
  const act = async (action: SetupAction, signal: AbortSignal): Promise<ActionOutcome> => {
    const intent = action.kind === 'stripe-setup-action' ? setupIntentOf(action.clientSecret) : undefined;
    if (intent) note({ setupIntentId: intent.id });
    publish({ status: 'requiresAction' });
    const outcome = (await options.handleAction?.(action)) ?? 'unhandled';
    signal.throwIfAborted();
    if (outcome === 'unhandled') throw refusal('ACTION_UNHANDLED', 'nobody can ask the buyer here');
    if (outcome === 'refused') throw refusal('ACTION_REFUSED', 'the buyer has refused');
    return outcome;
  };

  const attach = async (own: Attempt, signal: AbortSignal): Promise<string> => {
    const { billingAddress, billingEmail, businessDetails } = own;
    if (!billingAddress && options.requiresBillingAddress !== false)
      throw refusal('ADDRESS_REQUIRED', 'the new payment method carries no billing address', false);
    const request = {
      ...{ paymentMethodId: own.paymentMethodId, idempotencyKey: own.attachKey, ...businessDetails },
      ...(billingAddress && { billingAddress }),
      ...(billingEmail && { billingEmail }),
    };
    let { rounds } = own;
    let isAway = false;
    for (;;) {
      const answer = await options.attachPaymentMethod(request).catch((error: unknown) => {
        if (isRefusal(error)) attempt = undefined;
        throw error;
      });
      signal.throwIfAborted();
      if (answer.kind === 'attached') return answer.paymentMethodId;
      if (answer.action.kind === ZellMoneyApproval)
        throw refusal('TRANSPORT_FAILURE', 'a token attach answered an Zell Money approval');
      // Whoever comes back without having confirmed is still asked the same.
      if (!isAway) {
        rounds++;
        if (rounds > MOST_ROUNDS) throw refusal('TOO_MANY_ACTIONS', 'the buyer was asked too often');
        note({ rounds });
        const outcome = await act(answer.action, signal);
        if (outcome === 'declined')
          throw refusal('ACTION_UNSETTLED', 'the buyer has not confirmed the payment method');
        isAway = outcome === 'unfinished';
      }
      if (isAway) {
        publish({ status: 'requiresAction' });
        await wakes.next(signal);
      }
      publish({ status: 'submitting', inFlightFrom: 'action' });
      if (rounds > 1) await pause(rounds - 1, signal);
    }
  };

  const link = (own: Attempt, offerEndsAt: number, signal: AbortSignal): Promise<string> => {
    const ask = options.linkZellMoney;
    if (!ask) throw refusal('ACTION_UNHANDLED', 'Zell Money can’t be linked here');
    const request = { paymentMethodId: own.paymentMethodId, idempotencyKey: own.attachKey };
    return linkZellMoney({
      ask: (exchangeId) => ask({ ...request, exchangeId }),
      open(action) {
        publish({ status: 'requiresAction' });
        options.openApproval?.(action);
      },
      ...{ wakes, offerEndsAt, signal, clock },
    });
  };

  const stateBusinessDetails = async ({ paymentMethodId, businessDetails }: Attempt) => {
    const { teamId, writeBusinessDetails } = options;
    if (!businessDetails || !writeBusinessDetails) return;
    try {
      await writeBusinessDetails({
        platform,
        paymentMethodId,
        ...(teamId && { teamId }),
        ...businessDetails,
      });
    } catch (error) {
      if (!isResumed) throw error;
      const code = error instanceof CommerceBusinessError ? error.code : 'UNKNOWN';
      console.warn(`[commerce] a resumed charge went on without its business details code=${code}`);
      return;
    }
    note({ statedBusinessDetails: true });
  };

  /** Sends the charge until it is answered. */
  const charge = async (request: ChargeRequest, signal: AbortSignal): Promise<PurchaseAnswer> => {
    for (let tries = 1; ; tries++) {
      try {
        return await path.settle(request);
      } catch (error) {
        signal.throwIfAborted();
        if (isRefusal(error)) {
          // What a store has taken still has to be delivered, if not with this cart.
          if (tries === 1 || rulesOutCharge(error))
            attempt = attempt?.storeProof ? { ...attempt, cartId: undefined } : undefined;
          throw error;
        }
      }
      publish({ status: 'polling' });
      await pause(tries, signal);
    }
  };

  const settled = async (first: PurchaseAnswer, request: ChargeRequest, signal: AbortSignal) => {
    if (first.status !== 'PENDING') return first;
    const { purchaseId, action } = first;
    note({ purchaseId });
    const outcome = action && (await act(action, signal));
    if (outcome === 'unfinished') await wakes.next(signal);
    publish({ status: 'polling', purchaseId, ...(action && { inFlightFrom: 'action' }) });
    for (let polls = 1; ; polls++) {
      if (polls > 1) await pause(polls - 1, signal);
      try {
        const answer = await poll(purchaseId, request);
        signal.throwIfAborted();
        if (answer.status !== 'PENDING') return answer;
      } catch (error) {
        signal.throwIfAborted();
        const isFinal = isRefusal(error) && (!error.retriable || isSessionRefusal(error.code));
        if (isFinal && outcome !== 'declined') throw error;
      }
      if (outcome === 'declined' && polls === TRIES_AFTER_DECLINE)
        throw refusal('ACTION_UNSETTLED', 'the buyer has not confirmed the payment');
    }
  };
  const poll = (purchaseId: string, { cartId, idempotencyKey, payment }: ChargeRequest) =>
    path.resume({ purchaseId, cartId, idempotencyKey, payment });

  const conclude = ({ status, purchaseId }: PurchaseAnswer) => {
    attempt = undefined;
    if (status !== 'SUCCEEDED') throw refusal('PAYMENT_FAILED', 'the payment did not go through');
    publish({ status: 'succeeded', paymentPending: false, purchaseId, error: undefined });
  };
  /** Nobody else may pay until it is known what becomes of a payment that has failed here. */
  const watch = async (signal: AbortSignal) => {
    const { purchaseId, ...own } = attempt!;
    for (let polls = 1; ; polls++) {
      try {
        await pause(polls, signal);
      } catch {
        return;
      }
      const answer = await poll(purchaseId!, requestOf(own)).catch(() => undefined);
      if (signal.aborted) return;
      if (!answer || answer.status === 'PENDING') continue;
      if (answer.status === 'SUCCEEDED') return conclude(answer);
      attempt = undefined;
      return publish({ paymentPending: false });
    }
  };

  const requestOf = (own: Attempt): ChargeRequest => {
    const { cartId, storeProof, paymentMethodId, billingAddress, billingEmail } = own;
    if (!cartId)
      throw refusal('RESUME_STATE_LOST', 'resume needs the cart and attempt key of the charge', false);
    return {
      cartId,
      idempotencyKey: own.attemptKey,
      payment:
        storeProof === undefined
          ? { kind: 'charge', paymentMethodId }
          : { kind: 'in-app-purchase', proof: storeProof },
      ...(billingAddress && { billingAddress }),
      ...(billingEmail && { billingEmail }),
      ...(options.returnUrl && { returnUrl: options.returnUrl }),
    };
  };

  /** Goes on from wherever the attempt is. */
  const proceed = async (cart: Cart, signal: AbortSignal) => {
    const { isNew = false, paymentMethodId: entered } = attempt!;
    if (isNew) {
      const offerEndsAt = Math.min(cart.expiresAt, preparedSession?.expiresAt ?? Infinity);
      const isLink = platform === 'ZELL_MONEY';
      const paymentMethodId = isLink
        ? await link(attempt!, offerEndsAt, signal)
        : await attach(attempt!, signal);
      signal.throwIfAborted();
      savedIds.set(entered, paymentMethodId);
      note({ paymentMethodId, isNew: false, statedBusinessDetails: !isLink });
      publish({ status: 'submitting' });
    }
    const isCharge = attempt!.storeProof === undefined;
    if (isCharge && !attempt!.statedBusinessDetails) await stateBusinessDetails(attempt!);
    signal.throwIfAborted();
    const own = note({ cartId: attempt!.cartId ?? cart.cartId });
    publish({ paymentPending: true });
    const request = requestOf(own);
    const answer = await charge(request, signal);
    signal.throwIfAborted();
    conclude(await settled(answer, request, signal));
  };

  const isOf = (own: Attempt, payment: PaymentChoice) =>
    payment.kind === 'in-app-purchase'
      ? own.storeProof === payment.proof
      : own.storeProof === undefined &&
        own.paymentMethodId === (savedIds.get(payment.paymentMethodId) ?? payment.paymentMethodId);

  /** Keeps the keys of a payment that is tried again, and of a charge of which nobody knows what became. */
  const attemptOf = (payment: PaymentChoice, { total }: Cart): Attempt => {
    const { billingEmail, businessDetails, billingAddress: entered } = snapshot;
    const isSame = attempt !== undefined && isOf(attempt, payment);
    const earlier = isSame || attempt?.cartId ? attempt : undefined;
    const [selection] = selections;
    const common = {
      platform,
      attachKey: (isSame && earlier?.attachKey) || crypto.randomUUID(),
      attemptKey: earlier?.attemptKey ?? crypto.randomUUID(),
      rounds: isSame ? earlier!.rounds : 0,
      expected: { total, ...(selection && { pricingId: selection.pricingId }) },
      ...(billingEmail && { billingEmail }),
      ...(earlier?.cartId && { cartId: earlier.cartId }),
    };
    if (payment.kind === 'in-app-purchase')
      return { ...common, paymentMethodId: '', storeProof: payment.proof };
    const { paymentMethodId, methodAddress, isNew = false } = payment;
    const quoted = methodAddress?.use === MethodAddressUse.Quoted ? methodAddress : undefined;
    const billingAddress = quoted?.address ?? entered ?? methodAddress?.address;
    const savedId = savedIds.get(paymentMethodId);
    return {
      ...common,
      paymentMethodId: savedId ?? paymentMethodId,
      isNew: isNew && savedId === undefined,
      ...(billingAddress && {
        billingAddress: { ...billingAddress, addressLines: [...(billingAddress.addressLines ?? [])] },
      }),
      ...(quoted && { addressFromMethod: true, quotedTotals: quoted.totals }),
      ...(businessDetails && { businessDetails }),
    };
  };

  const requireClaim = () => {
    if (!claimPayment())
      throw refusal('PAYMENT_PENDING', 'another checkout payment must be reconciled first', false);
  };

  const submit = (payment: PaymentChoice) =>
    begin(async (signal) => {
      const { cart, chargeSubmitted, collectBillingEmail, billingEmail = '' } = snapshot;
      lastChoice = payment;
      if (preparedSession && !chargeSubmitted && preparedSession.expiresAt <= clock.now())
        throw refusal('SESSION_EXPIRED', 'the session has expired');
      if (!cart || (!attempt?.cartId && cart.expiresAt <= clock.now()))
        throw refusal('CART_EXPIRED', 'the cart has expired');
      if (collectBillingEmail && payment.kind === 'charge' && !isEmailAddress(billingEmail))
        throw refusal(EMAIL_REQUIRED, 'the bill has nowhere to go', false);
      if (!snapshot.inAppPurchasePending) requireClaim();
      if (attempt?.purchaseId && !isOf(attempt, payment)) {
        const answer = await poll(attempt.purchaseId, requestOf(attempt));
        signal.throwIfAborted();
        if (answer.status === 'SUCCEEDED') return conclude(answer);
        if (answer.status === 'PENDING')
          throw refusal('PAYMENT_PENDING', 'the earlier payment may still go through');
        attempt = undefined;
      }
      isResumed = false;
      attempt = attemptOf(payment, cart);
      publish({
        ...{ status: 'submitting', inFlightFrom: 'confirm', chargeSubmitted: true },
        ...{ inAppPurchasePending: false, purchaseId: undefined, error: undefined, submitRefused: undefined },
        quotedCharge: attempt.quotedTotals,
      });
      await proceed(cart, signal);
    });

  /** A payment that another page has begun. Before the charge, its cart is made anew, and must cost the same. */
  const goOn = () =>
    begin(async (signal) => {
      const { cartId, expected, quotedTotals, storeProof, paymentMethodId, isNew = false } = attempt!;
      lastChoice = storeProof
        ? { kind: 'in-app-purchase', proof: storeProof }
        : { kind: 'charge', paymentMethodId, isNew };
      requireClaim();
      if (!cartId) {
        publish({ status: 'mintingCart' });
        takeCart(await path.mint(false, signal), signal);
        const isSame =
          moneyEqual(snapshot.cart!.total, expected.total) && selections[0]?.pricingId === expected.pricingId;
        if (!isSame && !storeProof) {
          attempt = undefined;
          const error = refusal('OFFER_REVIEW_REQUIRED', 'the offer has changed since the payment was begun');
          return publish({ submitRefused: failureOf(error, undefined) });
        }
      }
      const cart = snapshot.cart ?? { cartId: cartId!, expiresAt: 0, total: expected.total };
      publish({
        ...{ status: 'submitting', inFlightFrom: 'action', chargeSubmitted: true, cart },
        quotedCharge: quotedTotals,
      });
      await proceed(cart, signal);
    });

  const resume = (purchaseId: string) =>
    begin(async (signal) => {
      const request = attempt && requestOf(attempt);
      if (!request)
        throw refusal('RESUME_STATE_LOST', 'resume needs the cart and attempt key of the charge', false);
      requireClaim();
      publish({ chargeSubmitted: true, paymentPending: true });
      conclude(await settled({ status: 'PENDING', purchaseId }, request, signal));
    });

  const buyInApp = () =>
    begin(async (signal) => {
      const { cart } = snapshot;
      if (!options.buyInApp)
        throw refusal('IN_APP_PURCHASE_UNAVAILABLE', 'there is no app store here', false);
      if (!cart || cart.expiresAt <= clock.now()) throw refusal('CART_EXPIRED', 'the cart has expired');
      requireClaim();
      publish({ inAppPurchasePending: true, paymentPending: true, error: undefined });
      const proof = await options.buyInApp({ cart, selections });
      signal.throwIfAborted();
      if (proof) return void submit({ kind: 'in-app-purchase', proof });
      publish({ inAppPurchasePending: false, paymentPending: false });
    });

  const retry = () => {
    const recovery = snapshot.error?.recovery;
    if (recovery === 'retry-payment' && lastChoice) return void submit(lastChoice);
    if (!recovery) return;
    // What a store has taken is paid already.
    if (lastChoice?.kind === 'in-app-purchase') queued = lastChoice;
    void mint(true);
  };

  return {
    getSnapshot: () => snapshot,
    estimateTaxAt,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    send(input) {
      const { status, inAppPurchasePending, paymentPending } = snapshot;
      const isPaying =
        inAppPurchasePending ||
        status === 'submitting' ||
        status === 'requiresAction' ||
        status === 'polling';
      switch (input.type) {
        case 'start':
          if (isPaying || paymentPending) return;
          return void (isResumed && attempt ? goOn() : mint(status !== 'idle'));
        case 'bill': {
          const { billingAddress = snapshot.billingAddress, billingEmail = snapshot.billingEmail } = input;
          const businessDetails = input.businessDetails
            ? normalizeBusinessDetails(input.businessDetails)
            : snapshot.businessDetails;
          const isElsewhere = 'billingAddress' in input;
          publish({
            ...{ billingEmail, businessDetails, submitRefused: undefined },
            billingAddress: isElsewhere ? input.billingAddress : billingAddress,
          });
          return void (isElsewhere && estimateTax());
        }
        case 'confirm':
          if (isPaying || status === 'succeeded') return;
          if (status !== 'mintingCart') return void submit(input.payment);
          queued = input.payment;
          return publish({ submitQueued: true });
        case 'buy-in-app':
          return void (status === 'cartReady' && !isPaying && buyInApp());
        case 'retry':
          if (status === 'failed') retry();
          return;
        case 'resume':
          return void (!isPaying && resume(input.purchaseId));
        case 'return':
          if (input.setupIntentId && input.setupIntentId !== attempt?.setupIntentId) return;
          return wakes.wake('return');
        case 'check':
          return wakes.wake('check');
        case 'cancel':
          if (paymentPending) return;
          run.abort();
          if (!attempt?.cartId) attempt = undefined;
          publish({ status: 'idle', cart: undefined, submitQueued: false });
      }
    },
    dispose() {
      run.abort();
      listeners.clear();
    },
  };
}
