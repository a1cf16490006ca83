import { invariant } from '../../../foundation/errors/invariant.ts';
import { OrvoBotUsageSource as Source } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { UsageBreakdown } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';

const flows = new Map([
  [Source.USER, 'user'],
  [Source.AUTOMATION, 'automation'],
  [Source.AGENT, 'agent'],
  [Source.GROUP, 'group'],
]);
const OTHER_FLOW = 'other';
/** For use that belongs to no single Bot. */
const OTHER_BOTS = 'other-bots';

export async function fetchUsageBreakdown(
  access: BackendAccess,
  enterpriseTeamId: number | null,
): Promise<UsageBreakdown> {
  const { breakdown } = await dashboardClient(access).getOrvoBotUsageBreakdown(
    { enterpriseTeamId: enterpriseTeamId ?? undefined },
    shortTimeout,
  );
  invariant(breakdown.case, 'GetOrvoBotUsageBreakdown returned no breakdown.');
  if (breakdown.case === 'billedCents')
    return usageBreakdownByDay<{ cents: bigint }>('billed_cents', breakdown.value, ({ cents }) =>
      Number(cents),
    );
  const unit = breakdown.case === 'weeklyLimitPpm' ? 'weekly_limit_ppm' : 'billing_cycle_ppm';
  return usageBreakdownByDay<{ ppm: number }>(unit, breakdown.value, ({ ppm }) => ppm);
}

interface Splits<Amount> {
  periodStartMs: bigint;
  periodEndMs: bigint;
  bySource: readonly (Amount & { dayMs: bigint; source: Source })[];
  byBot: readonly (Amount & { dayMs: bigint; botId?: string })[];
}

function usageBreakdownByDay<Amount>(
  unit: string,
  { periodStartMs, periodEndMs, bySource, byBot }: Splits<Amount>,
  amountOf: (row: Amount) => number,
): UsageBreakdown {
  const flowsOfDay = Map.groupBy(bySource, dayOf);
  const botsOfDay = Map.groupBy(byBot, dayOf);
  const days = [...new Set([...flowsOfDay.keys(), ...botsOfDay.keys()])].toSorted(
    (one, other) => one - other,
  );
  return {
    unit,
    periodStartMs: Number(periodStartMs),
    periodEndMs: Number(periodEndMs),
    bots: null,
    days: days.map((dayMs) => ({
      dayMs,
      byFlow: totals(flowsOfDay.get(dayMs), ({ source }) => flows.get(source) ?? OTHER_FLOW, amountOf),
      byBotId: totals(botsOfDay.get(dayMs), ({ botId }) => botId || OTHER_BOTS, amountOf),
    })),
  };
}

const dayOf = ({ dayMs }: { dayMs: bigint }): number => Number(dayMs);

function totals<Row>(
  rows: readonly Row[] = [],
  keyOf: (row: Row) => string,
  amountOf: (row: Row) => number,
): Record<string, number> {
  const sums = new Map<string, number>();
  for (const row of rows) sums.set(keyOf(row), (sums.get(keyOf(row)) ?? 0) + amountOf(row));
  return Object.fromEntries(sums);
}
