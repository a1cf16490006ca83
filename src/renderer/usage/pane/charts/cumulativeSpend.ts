import type { DailySpend, EnterpriseUsage } from '../../../../contracts/host/usage.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { monthBefore } from '../../../../foundation/timing/monthBefore.ts';
import { text } from './messages.ts';
import { dayKeyOf, dayLabel } from './utcDays.ts';

export interface SpendPoint {
  dayKey: string;
  label: string;
  /** All that was spent up to the end of that day. */
  totalCents: number;
}

export interface SpendChartRecord {
  title: string;
  subtitle: string;
  currentPoints: readonly (SpendPoint & { orvoBotCents: number })[];
  previousPoints: readonly SpendPoint[] | null;
  spendingLimitCents: number | null;
  /** The days on which the cycle begins and ends, and how many it has. */
  cycle: { first: string; last: string; days: number };
  footnotes: readonly string[];
}

export type SpendChartResult =
  { kind: 'before-chart-history'; notice: string } | { kind: 'chart'; chart: SpendChartRecord };

/** Nothing was counted by day before. */
const HISTORY_START_MS = Date.UTC(2025, 10, 20);

export interface DailySpendWindow {
  dailySpend: readonly DailySpend[];
  periodStartMs: number;
  periodEndMs: number;
  nowMs: number;
  /** Takes this many days from the start, instead of those up to now. */
  maxPointCount?: number;
}

/** A cycle may begin at any time of a day. */
const daysIn = (periodStartMs: number, periodEndMs: number): number =>
  Math.max(0, Math.ceil((periodEndMs - periodStartMs) / DAY_MS));

function buildDailySpendSeries(
  { dailySpend, periodStartMs, periodEndMs, nowMs, maxPointCount }: DailySpendWindow,
  locale: string,
): SpendPoint[] {
  const centsOfDay = new Map<string, number>();
  for (const { dayMs, spendCents } of dailySpend) {
    const key = dayKeyOf(dayMs);
    centsOfDay.set(key, (centsOfDay.get(key) ?? 0) + spendCents);
  }
  const days = daysIn(periodStartMs, periodEndMs);
  const keys = Array.from({ length: days }, (_, index) => dayKeyOf(periodStartMs + index * DAY_MS));
  const today = dayKeyOf(nowMs);
  const kept =
    maxPointCount === undefined ? keys.filter((key) => key <= today) : keys.slice(0, maxPointCount);
  let totalCents = 0;
  return kept.map((dayKey) => {
    totalCents += centsOfDay.get(dayKey) ?? 0;
    return { dayKey, label: dayLabel(dayKey, locale), totalCents };
  });
}

export function buildCumulativeSpendChart(
  { say, locale }: Texts,
  usage: EnterpriseUsage,
  nowMs: number,
): SpendChartResult {
  const { periodStartMs, periodEndMs, previousTotalDailySpend, isRequestBasedPricing } = usage;
  if (periodStartMs < HISTORY_START_MS)
    return { kind: 'before-chart-history', notice: say(text.beforeCharts) };
  const series = (dailySpend: readonly DailySpend[]) =>
    buildDailySpendSeries({ dailySpend, periodStartMs, periodEndMs, nowMs }, locale);
  const ofBots = series(usage.currentOrvoBotDailySpend);
  const currentPoints = series(usage.currentTotalDailySpend).map((point, index) => ({
    ...point,
    orvoBotCents: ofBots[index]?.totalCents ?? 0,
  }));
  const limit = usage.spendingLimitCents;
  const days = daysIn(periodStartMs, periodEndMs);
  const spendingLimitCents = limit !== null && limit > 0 ? limit : null;
  return {
    kind: 'chart',
    chart: {
      title: say(text.cumulativeSpend),
      subtitle: say(text.cumulativeSpendDetail),
      currentPoints,
      previousPoints:
        previousTotalDailySpend &&
        buildDailySpendSeries(
          {
            dailySpend: previousTotalDailySpend,
            periodStartMs: monthBefore(periodStartMs),
            periodEndMs: monthBefore(periodEndMs),
            nowMs,
            maxPointCount: currentPoints.length,
          },
          locale,
        ),
      spendingLimitCents,
      cycle: {
        first: dayLabel(dayKeyOf(periodStartMs), locale),
        last: dayLabel(dayKeyOf(periodStartMs + (days - 1) * DAY_MS), locale),
        days,
      },
      footnotes: [
        say(text.creditedExcluded),
        ...(isRequestBasedPricing ? [say(text.onDemandOnly)] : []),
        ...(spendingLimitCents === null ? [] : [say(text.combinedLimit)]),
      ],
    },
  };
}
