import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { monthBefore } from '../../../foundation/timing/monthBefore.ts';
import {
  type GetDailySpendByCategoryResponse,
  SpendType,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { DailySpend, EnterpriseSpendLimit, EnterpriseUsage } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';
import { centsOf } from './usageStatus.ts';

/** For these calls, the backend adds up a whole team's bills. */
const enterpriseLimits = { timeoutMs: 30_000 };

/** Any part of a cycle shows whether a team pays by the request. */
const PRICING_SAMPLE_MS = DAY_MS;

const botSpend = { clientType: 'orvo-bot', products: ['orvo-bot'] };

export async function fetchEnterpriseSpendLimit(
  access: BackendAccess,
  teamId: number,
): Promise<EnterpriseSpendLimit> {
  return reported('enterprise-spend-limit', async () => {
    const limit = await dashboardClient(access).getTambEnterpriseSpendLimit({ teamId }, enterpriseLimits);
    return {
      periodStartMs: Number(limit.periodStartMs),
      periodEndMs: Number(limit.periodEndMs),
      spentCents: Number(limit.spentCents),
      limitCents: centsOf(limit.limitCents),
      onDemandOnly: limit.onDemandOnly,
    };
  });
}

/** The user's daily spend in the team: on Bots, in total, and in total during the cycle before. */
export async function fetchEnterpriseUsage(access: BackendAccess, teamId: number): Promise<EnterpriseUsage> {
  const dashboard = dashboardClient(access);
  return reported('enterprise-usage', async () => {
    const [{ userId }, cycle] = await Promise.all([
      dashboard.getMe({ teamId }, enterpriseLimits),
      dashboard.getMonthlyBillingCycle({ teamId }, enterpriseLimits),
    ]);
    const period = { periodStartMs: Number(cycle.periodStartMs), periodEndMs: Number(cycle.periodEndMs) };
    const { totalRequestCost } = await dashboard.getAggregatedUsageEvents(
      {
        teamId,
        userId,
        startDateMs: cycle.periodStartMs,
        endDateMs: cycle.periodStartMs + BigInt(PRICING_SAMPLE_MS),
      },
      enterpriseLimits,
    );
    const isRequestBasedPricing = totalRequestCost !== undefined;
    const spendType = isRequestBasedPricing ? SpendType.ON_DEMAND : SpendType.ALL;
    const readSpend = (of: typeof period, filter?: typeof botSpend) =>
      dashboard.getDailySpendByCategory(
        {
          teamId,
          userId,
          periodStartMs: BigInt(of.periodStartMs),
          periodEndMs: BigInt(of.periodEndMs),
          spendType,
          ...filter,
        },
        enterpriseLimits,
      );
    const [bots, total, previous] = await Promise.all([
      readSpend(period, botSpend),
      readSpend(period),
      readSpend({
        periodStartMs: monthBefore(period.periodStartMs),
        periodEndMs: monthBefore(period.periodEndMs),
      }).catch((error: unknown) => {
        reportReadingFailure('enterprise-usage-previous-cycle', error);
        return null;
      }),
    ]);
    const limitCents = Number(total.effectiveLimitCents ?? 0);
    return {
      ...period,
      currentOrvoBotDailySpend: dailySpendOf(bots),
      currentTotalDailySpend: dailySpendOf(total),
      previousTotalDailySpend: previous && dailySpendOf(previous),
      spendingLimitCents: limitCents > 0 ? limitCents : null,
      isRequestBasedPricing,
    };
  });
}

async function reported<T>(leg: string, read: () => Promise<T>): Promise<T> {
  try {
    return await read();
  } catch (error) {
    reportReadingFailure(leg, error);
    throw error;
  }
}

const dailySpendOf = ({ dailySpend }: GetDailySpendByCategoryResponse): DailySpend[] =>
  dailySpend.map(({ dayMs, spendCents }) => ({ dayMs: Number(dayMs), spendCents: Number(spendCents) }));
