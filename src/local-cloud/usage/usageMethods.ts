import { create } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import { spendLimitOf } from '../../foundation/model/accounts/spendLimit.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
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
import { isInTeam } from '../sharing/grants.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { walletOf } from '../wallet/walletRecord.ts';
import { daysUntil, partsOf, weightOfDay } from './spread.ts';
import { DAY_MS, monthOf, periodStartOf, usageOf, type UsageRecord, weekOf } from './usageRecord.ts';

/** The rest goes to other products. */
const SHARE_OF_BOTS = 0.64;
const TEAM_LIMIT_CENTS = 120_000;
const WAIT_BETWEEN_RESETS_MS = DAY_MS;

/** Only the date of a day counts, so each entry may name another moment of it. */
const momentOf = (dayMs: number, entry: number) => BigInt(dayMs + (23 - (entry % 24)) * HOUR_MS);

const sources: readonly (readonly [Source, number])[] = [
  [Source.USER, 17],
  [Source.AUTOMATION, 12],
  [Source.AGENT, 6],
  [Source.GROUP, 4],
  [Source.OTHER, 2],
];

function flaggedRefusal(flag: string, title: string, message: string): ConnectError {
  const error = new ConnectError(message, Code.FailedPrecondition);
  const value = create(ErrorDetailsSchema, {
    error: ErrorDetails_Error.UNSPECIFIED,
    details: { title, additionalInfo: { [flag]: 'true' } },
  });
  error.details.push({ desc: ErrorDetailsSchema, value });
  return error;
}

export const paymentMethodMissing = () =>
  flaggedRefusal('paymentMethodRequired', 'No payment method', 'Add a payment method first.');

/** Usage belongs to the team that the call names, which the user may have left since. */
function scopedCallerOf(context: HandlerContext): CloudAccount {
  const account = callerOf(context);
  const teamId = parseTeamId(context.requestHeader.get(backendHeaders.teamId) ?? '');
  if (teamId !== undefined && !isInTeam(account, teamId))
    throw flaggedRefusal('staleUsageScope', 'Another team', 'You are not in that team.');
  return account;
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

  /** Spreads usage over days, sources and Bots, in no particular order. The three agree on every sum. */
  const spreadUse = (account: CloudAccount, total: number, startMs: number) => {
    const days = daysUntil(now(), startMs);
    const bots = account.bots.all().filter(({ memberIds }) => !memberIds);
    const weights = [...bots.map((_, index) => Math.max(1, 18 - 4 * index)), 2];
    const ofDays = partsOf(total, days.map(weightOfDay));
    return days.toReversed().map((dayMs) => {
      const ofDay = ofDays[days.indexOf(dayMs)]!;
      return {
        bySource: partsOf(
          ofDay,
          sources.map(([, weight]) => weight),
        ).map((amount, at) => ({ dayMs: momentOf(dayMs, at), source: sources[at]![0], amount })),
        byBot: partsOf(ofDay, weights).map((amount, at) => ({
          dayMs: momentOf(dayMs, at),
          ...(bots[at] && { botId: bots[at].id }),
          amount,
        })),
      };
    });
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
      const usage = usageOf(scopedCallerOf(context), now());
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
      const account = scopedCallerOf(context);
      const { shape, onDemandCents } = usageOf(account, now());
      if (shape !== 'on-demand' && shape !== 'unify')
        throw new ConnectError('Nothing is billed by the period.', Code.InvalidArgument);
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
      const account = scopedCallerOf(context);
      if (enterpriseTeamId !== undefined) {
        const days = spreadUse(account, Math.round(spentCents() * SHARE_OF_BOTS), monthOf(now()).startMs);
        const value = {
          ...billingCycle(),
          bySource: days.flatMap(({ bySource }) =>
            bySource.map(({ amount, ...use }) => ({ ...use, cents: BigInt(amount) })),
          ),
          byBot: days.flatMap(({ byBot }) =>
            byBot.map(({ amount, ...use }) => ({ ...use, cents: BigInt(amount) })),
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
        bySource: days.flatMap(({ bySource }) =>
          bySource.map(({ amount, ...use }) => ({ ...use, ppm: amount })),
        ),
        byBot: days.flatMap(({ byBot }) => byBot.map(({ amount, ...use }) => ({ ...use, ppm: amount }))),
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
        dailySpend: daysUntil(endMs, Number(periodStartMs))
          .toReversed()
          .flatMap((dayMs) =>
            partsOf(Math.round(dayCents(dayMs) * share), [3, 1]).map((cents, at) => ({
              dayMs: momentOf(dayMs, at),
              spendCents: BigInt(cents),
            })),
          ),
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
