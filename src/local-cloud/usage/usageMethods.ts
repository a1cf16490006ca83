import { create } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError } from '@connectrpc/connect';
import { spendLimitOf } from '../../foundation/model/accounts/spendLimit.ts';
import { TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID } from '../../foundation/model/accounts/usageAction.ts';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';
import {
  OrvoBotUsageSource as Source,
  SpendType,
  TambResetAlreadyAppliedErrorSchema,
  TambResetTooRecentErrorSchema,
  TambResetUnavailableErrorSchema,
  UsageBillingMethods,
} from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { walletOf } from '../wallet/walletRecord.ts';
import { daysUntil, partsOf, weightOfDay } from './spread.ts';
import { DAY_MS, monthOf, periodStartOf, usageOf, type UsageRecord, weekOf } from './usageRecord.ts';

/** The rest goes to other products. */
const SHARE_OF_BOTS = 0.64;
const TEAM_LIMIT_CENTS = 120_000;
const WAIT_BETWEEN_RESETS_MS = DAY_MS;

const sources: readonly (readonly [Source, number])[] = [
  [Source.USER, 17],
  [Source.AUTOMATION, 12],
  [Source.AGENT, 6],
  [Source.GROUP, 4],
  [Source.OTHER, 2],
];

export function paymentMethodMissing(): ConnectError {
  const error = new ConnectError('Add a payment method first.', Code.FailedPrecondition);
  const value = create(ErrorDetailsSchema, {
    error: ErrorDetails_Error.UNSPECIFIED,
    details: { title: 'No payment method', additionalInfo: { paymentMethodRequired: 'true' } },
  });
  error.details.push({ desc: ErrorDetailsSchema, value });
  return error;
}

const textOf = (label: string, kind: string, supportingText: string, url: string) => ({
  label,
  kind,
  supportingText,
  action: { case: 'url' as const, value: url },
});

export function usageMethods({ clock, websiteUrl }: Pick<CloudParts, 'clock' | 'websiteUrl'>) {
  const now = () => Math.round(clock.now());
  const planPage = (plan: string) => `${websiteUrl()}/dashboard?plan=${plan}`;
  const unifyOffer = () => textOf('See plans', 'unify', '', planPage('unified'));
  const offers = () => [
    textOf('Upgrade to Max', 'max', 'Max has five times the weekly usage', planPage('max')),
    textOf('See Duo', 'duo', 'Three times the weekly usage, for two people', planPage('duo')),
  ];

  const planOf = ({ shape, percent, hasAskedForSeat = false }: UsageRecord) => {
    switch (shape) {
      case 'seat':
        return {
          usagePercent: percent,
          isTeamSeat: true,
          orvoPlanLabel: 'Team seat',
          upgradeRecommendations: [
            {
              label: 'Request a premium seat',
              kind: 'request-premium-seat',
              disabled: hasAskedForSeat,
              action: { case: 'dashboardAction' as const, value: { action: 'request-premium-seat' } },
            },
          ],
        };
      case 'enterprise':
        return { usesPooledEnterpriseAllowance: true, mivrenPlanName: 'Enterprise' };
      case 'free':
        return { orvoPlanLabel: 'Free', upgradeRecommendations: offers() };
      case 'on-demand':
        return { usagePercent: percent, orvoPlanLabel: 'Pro', upgradeRecommendations: offers() };
      case 'unify':
        return {
          usagePercent: percent,
          orvoPlanLabel: 'Pro',
          upgradeRecommendations: [unifyOffer()],
          unifiedPlanMigration: { url: planPage('unified') },
        };
      case 'credits':
        return {
          usagePercent: percent,
          isUnified: true,
          mivrenPlanName: 'Pro',
          unifiedBillingUrl: `${websiteUrl()}/dashboard`,
          upgradeRecommendations: offers(),
          unifiedUpsellButtons: [
            {
              label: 'Buy credits',
              action: {
                case: 'clientAction' as const,
                value: { commandId: TAMB_BUY_CREDITS_CLIENT_ACTION_COMMAND_ID },
              },
            },
            textOf('Upgrade to Max', 'max', '', planPage('max')),
          ],
        };
    }
  };

  /** By day, source and Bot. The three agree on every sum. */
  const spreadUse = (account: CloudAccount, total: number, startMs: number) => {
    const days = daysUntil(now(), startMs);
    const bots = account.bots.all().filter(({ memberIds }) => !memberIds);
    const weights = [...bots.map((_, index) => Math.max(1, 18 - 4 * index)), 2];
    const ofDays = partsOf(total, days.map(weightOfDay));
    return days.map((dayMs, index) => ({
      dayMs: BigInt(dayMs),
      bySource: partsOf(
        ofDays[index]!,
        sources.map(([, weight]) => weight),
      ).map((amount, at) => ({ source: sources[at]![0], amount })),
      byBot: partsOf(ofDays[index]!, weights).map((amount, at) => ({
        ...(bots[at] && { botId: bots[at].id }),
        amount,
      })),
    }));
  };

  const dayCents = (dayMs: number): number => weightOfDay(dayMs) * 475;
  const spentCents = () =>
    daysUntil(now(), monthOf(now()).startMs).reduce((sum, dayMs) => sum + dayCents(dayMs), 0);
  const billingCycle = () => {
    const { startMs, endMs } = monthOf(now());
    return { periodStartMs: BigInt(startMs), periodEndMs: BigInt(endMs) };
  };

  return backendMethods('DashboardService', UsageBillingMethods, {
    getTambUsageStatus(_, context) {
      const usage = usageOf(callerOf(context), now());
      const { shape, resetAtMs, resetExpiriesMs, percent } = usage;
      const hasNonZeroIncludedLimit = shape !== 'free';
      return {
        currentPeriodStart: timestampFromMs(periodStartOf(usage, now())),
        nextResetTimestampUtc: timestampFromMs(weekOf(usage, now()).endMs),
        hasNonZeroIncludedLimit,
        hasAvailableUsage: hasNonZeroIncludedLimit && percent < 100,
        availableBankedResetCount: BigInt(resetExpiriesMs.length),
        ...(resetAtMs !== null && {
          nextBankedResetRedeemAt: timestampFromMs(resetAtMs + WAIT_BETWEEN_RESETS_MS),
        }),
        ...planOf(usage),
      };
    },
    getCurrentPeriodUsage(_, context) {
      const account = callerOf(context);
      const { shape, onDemandCents } = usageOf(account, now());
      if (shape !== 'on-demand' && shape !== 'unify') return {};
      const limit = spendLimitOf(walletOf({ account }, now()).hardLimit);
      return {
        onDemand: {
          usedCents: BigInt(onDemandCents),
          resetAtMs: BigInt(monthOf(now()).endMs),
          ...(limit.kind === 'limited' && { limitCents: BigInt(limit.dollars * 100) }),
        },
      };
    },
    listTambBankedResets: (_, context) => ({
      resets: usageOf(callerOf(context), now()).resetExpiriesMs.map((expiresAtMs) => ({
        expiresAtMs: BigInt(expiresAtMs),
      })),
    }),
    redeemTambBankedReset({ expectedCurrentPeriodStartMs }, context) {
      const usage = usageOf(callerOf(context), now());
      const refuse = (desc: Parameters<typeof create>[0], value = {}) => {
        const error = new ConnectError('No reset was used.', Code.FailedPrecondition);
        error.details.push({ desc, value: create(desc, value) });
        return error;
      };
      if (Number(expectedCurrentPeriodStartMs) !== periodStartOf(usage, now()))
        throw refuse(TambResetAlreadyAppliedErrorSchema);
      if (usage.resetExpiriesMs.length === 0) throw refuse(TambResetUnavailableErrorSchema);
      const fromMs = usage.resetAtMs === null ? 0 : usage.resetAtMs + WAIT_BETWEEN_RESETS_MS;
      if (now() < fromMs)
        throw refuse(TambResetTooRecentErrorSchema, { retryAfter: timestampFromMs(fromMs) });
      usage.resetExpiriesMs.shift();
      usage.resetAtMs = now();
      usage.percent = 0;
      return {};
    },

    getOrvoBotUsageBreakdown({ enterpriseTeamId }, context) {
      const account = callerOf(context);
      if (enterpriseTeamId !== undefined) {
        const days = spreadUse(account, Math.round(spentCents() * SHARE_OF_BOTS), monthOf(now()).startMs);
        const value = {
          ...billingCycle(),
          bySource: days.flatMap(({ dayMs, bySource }) =>
            bySource.map(({ source, amount }) => ({ dayMs, source, cents: BigInt(amount) })),
          ),
          byBot: days.flatMap(({ dayMs, byBot }) =>
            byBot.map(({ amount, ...bot }) => ({ dayMs, ...bot, cents: BigInt(amount) })),
          ),
        };
        return { breakdown: { case: 'billedCents', value } };
      }
      const usage = usageOf(account, now());
      // Without an allowance, there is no week to measure by.
      if (usage.shape === 'free') return { breakdown: { case: 'billingCyclePpm', value: billingCycle() } };
      const { startMs, endMs } = weekOf(usage, now());
      const ppm = Math.round(usage.percent * SHARE_OF_BOTS * 10_000);
      const days = spreadUse(account, ppm, periodStartOf(usage, now()));
      const value = {
        periodStartMs: BigInt(startMs),
        periodEndMs: BigInt(endMs),
        bySource: days.flatMap(({ dayMs, bySource }) =>
          bySource.map(({ source, amount }) => ({ dayMs, source, ppm: amount })),
        ),
        byBot: days.flatMap(({ dayMs, byBot }) =>
          byBot.map(({ amount, ...bot }) => ({ dayMs, ...bot, ppm: amount })),
        ),
      };
      return { breakdown: { case: 'weeklyLimitPpm', value } };
    },

    getTambEnterpriseSpendLimit: () => ({
      ...billingCycle(),
      spentCents: BigInt(spentCents()),
      limitCents: BigInt(TEAM_LIMIT_CENTS),
    }),
    getMonthlyBillingCycle: billingCycle,
    getAggregatedUsageEvents: () => ({}),
    getDailySpendByCategory({ periodStartMs, periodEndMs, clientType, spendType }) {
      const endMs = Math.min(now(), Number(periodEndMs));
      const share = clientType ? SHARE_OF_BOTS : spendType === SpendType.ON_DEMAND ? 0.5 : 1;
      return {
        dailySpend: daysUntil(endMs, Number(periodStartMs)).map((dayMs) => ({
          dayMs: BigInt(dayMs),
          spendCents: BigInt(Math.round(dayCents(dayMs) * share)),
        })),
        effectiveLimitCents: BigInt(TEAM_LIMIT_CENTS),
      };
    },

    getUnifyCallToAction: (_, context) =>
      usageOf(callerOf(context), now()).shape === 'unify' ? { callToAction: unifyOffer() } : {},
    invokeDashboardAction({ action }, context) {
      const { identity } = callerOf(context);
      if (action === 'request-premium-seat') usageOf(callerOf(context), now()).hasAskedForSeat = true;
      if (action === 'add-payment-method')
        return { ok: false, openUrl: `${websiteUrl()}/usage/payment-method#token=${identity.authId}` };
      if (action === 'request-premium-seat')
        return { ok: true, message: 'Your admin knows that you need more' };
      return { ok: true };
    },
  });
}
