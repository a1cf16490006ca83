import type { UsageBreakdown } from '../../../../contracts/host/usage.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { wholePercentUsed } from '../../../../foundation/model/accounts/usedPercent.ts';
import { sumOf } from '../../../../foundation/sumOf.ts';
import { segmentColors } from '../../../platform/ui-kit/choices/segmentColors.ts';
import { text } from './messages.ts';
import type { UsageWindow } from '../model/blocks.ts';
import { centsText, percentText } from '../model/meters.ts';
import { dayKeyOf, dayKeysBetween, dayLabel } from './utcDays.ts';

export interface BreakdownSeries {
  id: string;
  label: string;
  ink: string;
  /** One for each column, in whole cents or parts per million. */
  amounts: readonly number[];
}

export interface BreakdownChartRecord {
  unit: string;
  columns: readonly { key: string; label: string }[];
  series: readonly BreakdownSeries[];
  total: number;
}

export interface BreakdownCharts {
  periodLabel: string;
  headline: { value: string | null; label: string };
  byFlow: BreakdownChartRecord;
  byBot: BreakdownChartRecord;
}

export type NamedUsage = Omit<UsageBreakdown, 'bots'> & {
  bots: readonly { id: string; name: string }[];
  /** If false, there may be Bots that aren't listed. */
  hasAllBots: boolean;
};

const OTHER_BOTS = 'other-bots';

const flows: readonly (readonly [string, MessageId, string])[] = [
  ['user', text.yourChats, segmentColors.blue],
  ['automation', text.routines, segmentColors.purple],
  ['agent', text.betweenBots, segmentColors.magenta],
  ['group', text.groupChats, segmentColors.orange],
  ['other', text.otherSources, segmentColors.rest],
];
/** One colour for each Bot that is named: those that used the most. */
const botInks = [segmentColors.blue, segmentColors.purple, segmentColors.magenta, segmentColors.orange];

const PPM_OF_POINT = 10_000;

export const amountText = (unit: string, amount: number, locale: string): string => {
  if (unit === 'billed_cents') return centsText(amount, locale);
  const percent = amount / PPM_OF_POINT;
  return percentText(percent, locale, percent > 0 && percent < 1 ? 1 : 0);
};

/** Each series' share of the whole. Whole percents add up to those of the headline. */
export function shareTexts({ unit, series, total }: BreakdownChartRecord, locale: string): string[] {
  const amounts = series.map((one) => sumOf(one.amounts));
  const plain = amounts.map((amount) => amountText(unit, amount, locale));
  if (unit === 'billed_cents' || total < PPM_OF_POINT) return plain;
  const points = amounts.map((amount) => Math.floor(amount / PPM_OF_POINT));
  const byRest = amounts
    .map((amount, index) => ({ index, rest: amount % PPM_OF_POINT }))
    .toSorted((one, other) => other.rest - one.rest);
  const spare = wholePercentUsed(total / PPM_OF_POINT) - sumOf(points);
  for (const { index } of byRest.slice(0, Math.max(0, spare))) points[index]!++;
  return points.map((point, index) => (point > 0 ? percentText(point, locale) : plain[index]!));
}

export const windowOf = (unit: string): UsageWindow =>
  unit === 'weekly_limit_ppm' ? 'week' : 'billing-period';

export function buildUsageBreakdownCharts(texts: Texts, usage: NamedUsage): BreakdownCharts {
  const { say, locale } = texts;
  const { unit, bots, hasAllBots } = usage;
  const keys = dayKeysBetween(usage.periodStartMs, usage.periodEndMs);
  const columnOf = new Map(keys.map((key, index) => [key, index]));
  const columns = keys.map((key) => ({ key, label: dayLabel(key, locale) }));
  const zeros = () => keys.map(() => 0);

  const ofFlows = new Map(flows.map(([flow]) => [flow, zeros()]));
  const ofBots = new Map<string, number[]>();
  for (const { dayMs, byFlow, byBotId } of usage.days) {
    const column = columnOf.get(dayKeyOf(dayMs));
    if (column === undefined) continue;
    for (const [flow, amounts] of ofFlows) amounts[column]! += byFlow[flow] ?? 0;
    for (const [id, amount] of Object.entries(byBotId)) {
      const amounts = ofBots.get(id) ?? zeros();
      ofBots.set(id, amounts);
      amounts[column]! += amount;
    }
  }

  const rest = ofBots.get(OTHER_BOTS) ?? zeros();
  ofBots.delete(OTHER_BOTS);
  const ranked = [...ofBots].toSorted(([, one], [, other]) => sumOf(other) - sumOf(one));
  for (const [, amounts] of ranked.slice(botInks.length))
    amounts.forEach((amount, column) => (rest[column]! += amount));
  const nameOf = (id: string, rank: number) =>
    bots.find((bot) => bot.id === id)?.name ??
    (hasAllBots ? say(text.deletedBot) : say(text.numberedBot, { number: rank + 1 }));

  const chartOf = (series: readonly BreakdownSeries[]): BreakdownChartRecord => ({
    unit,
    columns,
    series,
    total: sumOf(series.map(({ amounts }) => sumOf(amounts))),
  });
  const byFlow = chartOf(
    flows.map(([id, label, ink]) => ({ id, label: say(label), ink, amounts: ofFlows.get(id)! })),
  );
  const periodLabel = say(text.period, {
    firstDay: columns[0]?.label ?? '',
    lastDay: columns.at(-1)?.label ?? '',
  });
  return {
    periodLabel,
    headline: headlineOf(texts, byFlow, periodLabel),
    byFlow,
    byBot: chartOf([
      ...ranked.slice(0, botInks.length).map(([id, amounts], rank) => ({
        id: `bot:${id}`,
        label: nameOf(id, rank),
        ink: botInks[rank]!,
        amounts,
      })),
      { id: OTHER_BOTS, label: say(text.otherBots), ink: segmentColors.rest, amounts: rest },
    ]),
  };
}

function headlineOf(
  { say, locale }: Texts,
  { unit, total }: BreakdownChartRecord,
  periodLabel: string,
): BreakdownCharts['headline'] {
  if (unit === 'billing_cycle_ppm') return { value: null, label: say(text.shareOfUsage, { periodLabel }) };
  const label = unit === 'billed_cents' ? text.spentOnBots : text.ofWeeklyLimit;
  // A full limit has to be full in the meter above as well.
  const isShare = unit !== 'billed_cents' && total >= PPM_OF_POINT;
  const value = isShare
    ? percentText(wholePercentUsed(total / PPM_OF_POINT), locale)
    : amountText(unit, total, locale);
  return { value, label: say(label, { periodLabel }) };
}

/** What of the week's allowance the chart doesn't show. */
export function otherUsageNote(
  { say, locale }: Texts,
  { unit, total }: BreakdownChartRecord,
  meterPercent: number | null,
): string | null {
  if (unit !== 'weekly_limit_ppm' || meterPercent === null) return null;
  const other = wholePercentUsed(meterPercent) - wholePercentUsed(total / PPM_OF_POINT);
  return other > 0 ? say(text.otherUsage, { percent: percentText(other, locale) }) : null;
}
