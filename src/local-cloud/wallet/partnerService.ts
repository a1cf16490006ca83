import { randomBytes } from 'node:crypto';
import { toJson } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import {
  Code,
  ConnectError,
  createContextKey,
  createContextValues,
  type HandlerContext,
} from '@connectrpc/connect';
import { connectNodeAdapter } from '@connectrpc/connect-node';
import { delayWith } from '../../foundation/clock.ts';
import {
  ChangeOrigin,
  ChangeStatus,
  PrepaidBilling,
  TopUpMethod,
} from '../../proto/orvo_build_billing/prepaid_pb.js';
import { PaymentMethods } from '../../proto/orvo_build_billing/payment_methods_pb.js';
import { Plans } from '../../proto/orvo_build_billing/plans_pb.js';
import type { CloudParts } from '../parts.ts';
import { type CallHandler, type NoteCall, noteFor } from '../serving/desk.ts';
import { bearerOf } from '../serving/loopback.ts';
import { cardCalls, cardsOf, wireCard } from './cards.ts';
import { lostAnswer, planCalls } from './plans.ts';
import {
  addPurchase,
  balanceOf,
  isPending,
  type WalletChange,
  type WalletPlace,
  walletOf,
} from './walletRecord.ts';

const PASS_SECONDS = 600;
const BANK_MS = 20_000;
/** Longer than any client waits. */
const LATE_MS = 40_000;
const [SMALLEST_CENTS, LARGEST_CENTS] = [500, 100_000];

const origins = {
  purchase: ChangeOrigin.PURCHASE,
  usage: ChangeOrigin.USAGE,
  grant: ChangeOrigin.GRANT,
} as const;
const centsOf = (cents: number) => ({ val: BigInt(cents) });

/** The partner who holds the wallets. It knows people only by the passes that the backend gives out. */
export function createPartnerService(parts: CloudParts) {
  const { clock, habits } = parts;
  const passes = new Map<string, WalletPlace & { untilMs: number }>();
  const checkouts = new Map<string, WalletPlace & { cents: number }>();
  const placeKey = createContextKey<WalletPlace | undefined>(undefined);
  const noteKey = createContextKey<NoteCall>(() => {});
  const notes = new WeakMap<object, NoteCall>();

  const placeOf = ({ values }: HandlerContext) => values.get(placeKey)!;
  /** The gallery has no account, and gets one of its own for each name that it gives. */
  const visitorOf = (bearer: string) => {
    const name = /^gallery-([a-z]+)$/.exec(bearer)?.[1];
    return name
      ? { account: parts.accounts.ofEmail(`${name}@gallery.example`), untilMs: Infinity }
      : undefined;
  };
  const walletFor = (context: HandlerContext) => walletOf(placeOf(context), clock.now());
  const wireChange = (change: WalletChange) => {
    const isOpen = isPending(change, clock.now());
    const { kind, atMs, cents, invoiceId } = change;
    return {
      origin: origins[kind],
      originCode: kind,
      status: isOpen
        ? ChangeStatus.PENDING
        : change.status === 'declined'
          ? ChangeStatus.FAILED_CHARGE
          : ChangeStatus.SUCCEEDED,
      createdAt: timestampFromMs(atMs),
      amount: centsOf(-cents),
      // There is no invoice before the money has come.
      ...(invoiceId &&
        (isOpen
          ? { invoiceReference: `draft of ${invoiceId}` }
          : { invoiceId, invoiceUrl: `${parts.websiteUrl()}/credits/invoice?id=${invoiceId}` })),
    };
  };
  const requireAmount = (amount: { val: bigint } | undefined) => {
    const cents = Number(amount?.val ?? 0n);
    if (cents < SMALLEST_CENTS || cents > LARGEST_CENTS)
      throw new ConnectError('The amount is out of bounds.', Code.InvalidArgument);
    return cents;
  };
  const mayBuy = () => {
    const purchases = habits.wallet?.purchases;
    if (purchases === 'forbidden') throw new ConnectError('Only admins buy credits.', Code.PermissionDenied);
    if (purchases === 'too-many') throw new ConnectError('Too many top-ups.', Code.ResourceExhausted);
  };

  const serve = connectNodeAdapter({
    routes: (router) =>
      router
        .service(PaymentMethods, cardCalls({ clock, placeOf }))
        .service(Plans, planCalls({ clock, placeOf }))
        .service(PrepaidBilling, {
          listPrepaidBalanceChanges(_, context) {
            const wallet = walletFor(context);
            return {
              changes: wallet.changes.map(wireChange),
              total: centsOf(-balanceOf(wallet, clock.now())),
            };
          },
          getAutoTopupRule(_, context) {
            const rule = walletFor(context).partnersRule;
            if (!rule) return {};
            const { enabled, thresholdCents, topUpAmountCents, monthlyCapCents } = rule;
            return {
              rule: {
                enabled,
                threshold: centsOf(thresholdCents),
                amount: centsOf(topUpAmountCents),
                ...(monthlyCapCents !== undefined && { monthlyCap: centsOf(monthlyCapCents) }),
              },
            };
          },
          getAutoTopupStats: () => ({ amountToppedUpThisBp: centsOf(0) }),
          getOrvoCreditsConfig: () => ({
            config: {
              topUpMethod: habits.wallet?.isPaidOnPage
                ? TopUpMethod.INLINE_PAYMENT_METHOD
                : TopUpMethod.SAVED_PAYMENT_METHOD,
              isUnifiedBillingUser: true,
            },
          }),
          listPaymentMethods: (_, context) => ({
            paymentMethods: habits.wallet?.isPaidOnPage
              ? []
              : cardsOf(placeOf(context), clock.now()).map(wireCard),
          }),
          async topUpOrGetExistingPendingChange({ amount, paymentMethodId }, context) {
            mayBuy();
            const wallet = walletFor(context);
            const open = wallet.changes.find(
              (change) => change.kind === 'purchase' && isPending(change, clock.now()),
            );
            if (open) return { change: wireChange(open) };
            const cents = requireAmount(amount);
            const card = cardsOf(placeOf(context), clock.now()).find(({ id }) => id === paymentMethodId);
            if (!card) throw new ConnectError('PAYMENT_METHOD_REQUIRED', Code.FailedPrecondition);
            const purchases = habits.wallet?.purchases;
            const nowMs = clock.now();
            const status =
              card.kind === 'no-funds'
                ? 'declined'
                : purchases === 'pending' || card.kind === 'slow-bank'
                  ? { pendingUntilMs: nowMs + BANK_MS }
                  : 'succeeded';
            const change = addPurchase(wallet, { cents, nowMs, status });
            if (purchases === 'late') await delayWith(clock, LATE_MS);
            if (card.kind === 'lost-answer') throw lostAnswer();
            return { change: wireChange(change) };
          },
          topUpUsingInlinePaymentMethod({ amount }, context) {
            mayBuy();
            const token = randomBytes(16).toString('base64url');
            checkouts.set(token, { ...placeOf(context), cents: requireAmount(amount) });
            const url = `${parts.websiteUrl()}/credits/checkout#token=${token}`;
            return { checkoutSessionIds: { url }, invoiceId: '' };
          },
          setAutoTopupRule({ rule }, context) {
            walletFor(context).partnersRule = rule
              ? {
                  enabled: rule.enabled,
                  thresholdCents: Number(rule.threshold?.val ?? 0n),
                  topUpAmountCents: Number(rule.amount?.val ?? 0n),
                  ...(rule.monthlyCap && { monthlyCapCents: Number(rule.monthlyCap.val) }),
                }
              : null;
            return {};
          },
        }),
    interceptors: [
      (next) => async (request) => {
        const bearer = bearerOf(request.header.get('authorization'));
        const pass = passes.get(bearer) ?? visitorOf(bearer);
        const note = noteFor(request.contextValues.get(noteKey), pass?.account);
        note(request.stream ? {} : { body: toJson(request.method.input, request.message) });
        if (!pass || clock.now() > pass.untilMs)
          throw new ConnectError('The pass is missing or has expired.', Code.Unauthenticated);
        request.contextValues.set(placeKey, pass);
        return next(request);
      },
    ],
    contextValues: (request) =>
      createContextValues().set(noteKey, notes.get(request) ?? noteKey.defaultValue),
    acceptCompression: [],
  });
  const answer: CallHandler = (request, response, note) => {
    notes.set(request, note);
    serve(request, response);
  };

  return {
    paths: Object.fromEntries(
      [PrepaidBilling, PaymentMethods, Plans].flatMap(({ methods }) =>
        methods.map(({ name }) => [name, answer]),
      ),
    ),
    givePass(place: WalletPlace) {
      const token = randomBytes(24).toString('base64url');
      passes.set(token, { ...place, untilMs: clock.now() + PASS_SECONDS * 1000 });
      return { token, edgeBaseUrl: parts.backendUrl(), expiresInSeconds: BigInt(PASS_SECONDS) };
    },
    /** Ends every pass before its time. */
    endPasses: () => passes.clear(),
    /** Gives what was paid, in cents. Each checkout is paid once. */
    payCheckout(token: string): number | undefined {
      const checkout = checkouts.get(token);
      if (!checkout || !checkouts.delete(token)) return undefined;
      const nowMs = clock.now();
      addPurchase(walletOf(checkout, nowMs), { cents: checkout.cents, nowMs, status: 'succeeded' });
      return checkout.cents;
    },
  };
}
