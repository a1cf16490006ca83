import { realClock } from '../../../foundation/clock.ts';
import { setupIntentOf } from '../../../foundation/model/payments/testCards.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { isEmailAddress } from '../../../foundation/validate/emailAddress.ts';
import type { SetupAction } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutMachine } from '../client/checkoutHandle.ts';
import {
  type Cart,
  type ChargeRequest,
  type PaymentChoice,
  type PurchaseAnswer,
} from '../client/checkoutPath.ts';
import { moneyEqual } from '../money.ts';
import { attachMethod } from './attachMethod.ts';
import type { Attempt } from './attempt.ts';
import { normalizeBusinessDetails } from './businessDetails.ts';
import type { ActionOutcome, CheckoutInput, CheckoutOptions, CheckoutState } from './checkoutState.ts';
import { createChargeCalls } from './charges.ts';
import { chargeOf, choiceOf, isSamePayment, nextAttempt } from './nextAttempt.ts';
import {
  type CheckoutFailure,
  EMAIL_REQUIRED,
  endsOffer,
  failureOf,
  isDetailsRefusal,
  isRefusal,
  isSessionRefusal,
  isZellMoneyRefusal,
  refusal,
} from './refusals.ts';
import { createTaxEstimates } from './taxEstimate.ts';
import { createWakes } from './wakes.ts';
import { linkZellMoney } from './zellMoney.ts';

const isTaxInclusive = ({ taxBehavior, taxInclusive }: Pick<Cart, 'taxBehavior' | 'taxInclusive'>) =>
  taxBehavior === 'inclusive' || taxInclusive === true;

/**
 * One purchase, from the cart to the end of its payment. Its attempt holds the key of the charge, and lasts until the
 * service has said what became of it. Whatever is pressed, lost or loaded anew meanwhile goes under that key, so nobody
 * pays twice.
 */
export function createCheckoutMachine(
  options: CheckoutOptions,
): CheckoutMachine<CheckoutState, CheckoutInput> {
  const { path, platform, selections, claimPayment, preparedSession, returnUrl } = options;
  const { clock = realClock } = options;
  const waits = createRetryPolicy({
    name: 'checkout',
    initialDelayMs: 500,
    maxDelayMs: 10_000,
    mode: 'until-signal',
    clock,
  });
  const wakes = createWakes(clock);
  const listeners = new Set<() => void>();

  let attempt = options.resume;
  let isResumed = attempt !== undefined;
  let run = new AbortController();
  let queued: PaymentChoice | undefined;
  let lastChoice: PaymentChoice | undefined;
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
  const taxEstimates = createTaxEstimates({
    ask: options.estimateTax,
    getState: () => snapshot,
    show: (taxEstimate) => publish({ taxEstimate }),
    clock,
  });
  /** The next try is another payment. What a store has taken still has to be delivered, if not with this cart. */
  const dropAttempt = () => {
    attempt = attempt?.storeProof ? { ...attempt, cartId: undefined, purchaseId: undefined } : undefined;
  };
  const pause = (attempts: number, signal: AbortSignal) => waits.schedule(attempts, signal).elapsed;

  const charges = createChargeCalls(path, pause);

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
    queued = undefined;
    const over = { submitQueued: false, inAppPurchasePending: false, paymentPending: isPending };
    if (isDetailsRefusal(failure)) {
      dropAttempt();
      return publish({ ...over, status: 'cartReady', submitRefused: failure });
    }
    if (isZellMoneyRefusal(code)) {
      // The account has to be approved anew.
      dropAttempt();
      savedIds.clear();
    }
    const isOfferOver = preparedSession !== undefined && !isPending && endsOffer(code);
    if (isSessionRefusal(code) && !isMinting && !isPending && !isOfferOver && lastChoice?.kind === 'charge')
      return void mint(true, failure);
    if (isOfferOver) delete failure.recovery;
    // Another cart would be another purchase.
    if (isPending && failure.recovery) failure.recovery = 'retry-payment';
    publish({ ...over, status: 'failed', error: failure });
    if (isPending) void watch(signal);
  };

  const mint = (isFresh: boolean, cause?: CheckoutFailure) =>
    begin(async (signal) => {
      publish({
        status: 'mintingCart',
        cart: undefined,
        error: undefined,
        submitRefused: cause,
        taxEstimate: undefined,
        quotedCharge: undefined,
        purchaseId: undefined,
        chargeSubmitted: false,
        inFlightFrom: undefined,
        paymentPending: false,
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
    void taxEstimates.run();
  };

  /** Asks the buyer, and says what came of it. */
  const act = async (action: SetupAction, signal: AbortSignal): Promise<ActionOutcome> => {
    const intent = action.kind === 'stripe-setup-action' ? setupIntentOf(action.clientSecret) : undefined;
    if (intent) note({ setupIntentId: intent.id });
    publish({ status: 'requiresAction' });
    const outcome = (await options.handleAction?.(action)) ?? 'unhandled';
    signal.throwIfAborted();
    if (outcome === 'unhandled')
      throw refusal('ACTION_UNHANDLED', 'this page can’t ask the buyer to confirm');
    if (outcome === 'refused') throw refusal('ACTION_REFUSED', 'the buyer has refused');
    return outcome;
  };

  const attach = (own: Attempt, signal: AbortSignal) =>
    attachMethod(own, {
      requiresBillingAddress: options.requiresBillingAddress ?? true,
      async attach(request) {
        try {
          return await options.attachPaymentMethod(request);
        } catch (error) {
          if (isRefusal(error)) dropAttempt();
          throw error;
        } finally {
          signal.throwIfAborted();
        }
      },
      act: (action) => act(action, signal),
      noteRounds: (rounds) => void note({ rounds }),
      comeBack() {
        publish({ status: 'requiresAction' });
        return wakes.next(signal);
      },
      async goOn(rounds) {
        publish({ status: 'submitting', inFlightFrom: 'action' });
        if (rounds > 1) await pause(rounds - 1, signal);
      },
    });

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
      wakes,
      offerEndsAt,
      signal,
      clock,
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

  const settled = async (first: PurchaseAnswer, request: ChargeRequest, signal: AbortSignal) => {
    if (first.status !== 'PENDING') return first;
    const { purchaseId, action } = first;
    note({ purchaseId });
    const outcome = action && (await act(action, signal));
    if (outcome === 'unfinished') await wakes.next(signal);
    publish({ status: 'polling', purchaseId, ...(action && { inFlightFrom: 'action' }) });
    return charges.follow(purchaseId, request, { isDeclined: outcome === 'declined', signal });
  };

  const conclude = ({ status, purchaseId }: PurchaseAnswer) => {
    attempt = undefined;
    if (status !== 'SUCCEEDED') throw refusal('PAYMENT_FAILED', 'the payment did not go through');
    publish({ status: 'succeeded', paymentPending: false, purchaseId, error: undefined });
  };
  /** Nobody else may pay until it is known what becomes of a payment that has failed here. */
  const watch = async (signal: AbortSignal) => {
    const { purchaseId, ...own } = attempt!;
    const answer = await charges
      .follow(purchaseId!, chargeOf(own, returnUrl), { isDeclined: false, signal })
      .catch(() => undefined);
    if (signal.aborted) return;
    if (answer?.status === 'SUCCEEDED') return conclude(answer);
    if (answer) attempt = undefined;
    publish({ paymentPending: false });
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
    const wasSent = attempt!.cartId !== undefined;
    const own = note({ cartId: attempt!.cartId ?? cart.cartId });
    publish({ paymentPending: true });
    const request = chargeOf(own, returnUrl);
    const answer = await charges.send(request, {
      wasSent,
      signal,
      onLost: () => publish({ status: 'polling' }),
      onNothingCharged: dropAttempt,
    });
    signal.throwIfAborted();
    conclude(await settled(answer, request, signal));
  };

  const requireClaim = () => {
    if (!claimPayment())
      throw refusal('PAYMENT_PENDING', 'another checkout payment must be reconciled first', false);
  };

  const submit = (payment: PaymentChoice) =>
    begin(async (signal) => {
      const { cart, chargeSubmitted, collectBillingEmail, billingEmail = '' } = snapshot;
      lastChoice = payment;
      const hasExpired = (end: { expiresAt: number } | undefined) => end && end.expiresAt <= clock.now();
      // Whatever has expired, a store's payment goes on: the store has the money already.
      if (payment.kind === 'charge') {
        if (!chargeSubmitted && hasExpired(preparedSession))
          throw refusal('SESSION_EXPIRED', 'the session has expired');
        if (!attempt?.cartId && hasExpired(cart)) throw refusal('CART_EXPIRED', 'the cart has expired');
        if (collectBillingEmail && !isEmailAddress(billingEmail))
          throw refusal(EMAIL_REQUIRED, 'the billing email address is missing or invalid', false);
      }
      if (!cart) throw refusal('CART_EXPIRED', 'there is no cart');
      if (!snapshot.inAppPurchasePending) requireClaim();
      if (attempt?.purchaseId && !isSamePayment(attempt, payment, savedIds)) {
        const answer = await charges.ask(attempt.purchaseId, chargeOf(attempt, returnUrl));
        signal.throwIfAborted();
        if (answer.status === 'SUCCEEDED') return conclude(answer);
        if (answer.status === 'PENDING')
          throw refusal('PAYMENT_PENDING', 'the earlier payment may still go through');
        attempt = undefined;
      }
      isResumed = false;
      attempt = nextAttempt(payment, { platform, cart, state: snapshot, before: attempt, savedIds });
      publish({
        status: 'submitting',
        inFlightFrom: 'confirm',
        chargeSubmitted: true,
        inAppPurchasePending: false,
        purchaseId: undefined,
        error: undefined,
        submitRefused: undefined,
        quotedCharge: attempt.quotedTotals,
      });
      await proceed(cart, signal);
    });

  /** A payment that another page has begun. Before the charge, its cart is made anew, and must cost the same. */
  const goOn = () =>
    begin(async (signal) => {
      const { cartId, expected, quotedTotals, storeProof } = attempt!;
      lastChoice = choiceOf(attempt!);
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
        status: 'submitting',
        inFlightFrom: 'action',
        chargeSubmitted: true,
        cart,
        quotedCharge: quotedTotals,
      });
      await proceed(cart, signal);
    });

  const resume = (purchaseId: string) =>
    begin(async (signal) => {
      const request = chargeOf(attempt, returnUrl);
      lastChoice = choiceOf(attempt!);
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
    if (recovery === 'retry-payment') return void (lastChoice ? submit(lastChoice) : buyInApp());
    if (!recovery) return;
    // What a store has taken is paid already.
    if (lastChoice?.kind === 'in-app-purchase') queued = lastChoice;
    void mint(true);
  };

  return {
    getSnapshot: () => snapshot,
    estimateTaxAt: taxEstimates.estimateAt,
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
        case 'start': {
          if (isPaying || paymentPending) return;
          const isFresh = status !== 'idle';
          if (!isResumed || !attempt) return void mint(isFresh);
          const { cartId, storeProof, expected } = attempt;
          if (cartId || storeProof || expected.expiresAt > clock.now()) return void goOn();
          // Nobody expects it to be paid any more.
          attempt = undefined;
          return void mint(isFresh);
        }
        case 'bill': {
          const { billingEmail = snapshot.billingEmail } = input;
          const isElsewhere = 'billingAddress' in input;
          publish({
            billingEmail,
            submitRefused: undefined,
            ...(isElsewhere && { billingAddress: input.billingAddress }),
            ...(input.businessDetails && {
              businessDetails: normalizeBusinessDetails(input.businessDetails),
            }),
          });
          return void (isElsewhere && taxEstimates.run());
        }
        case 'confirm':
          if (isPaying || status === 'succeeded') return;
          if (status !== 'mintingCart') return void submit(input.payment);
          queued = input.payment;
          return publish({ submitQueued: true });
        case 'buy-in-app':
          if (isPaying || (status !== 'cartReady' && status !== 'failed')) return;
          // It may have been paid before, and not been delivered.
          return void (attempt?.storeProof
            ? submit({ kind: 'in-app-purchase', proof: attempt.storeProof })
            : buyInApp());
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
          if (!attempt?.cartId) dropAttempt();
          publish({ status: 'idle', cart: undefined, submitQueued: false });
      }
    },
    dispose() {
      run.abort();
      listeners.clear();
    },
  };
}
