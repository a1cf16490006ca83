import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import type { EnterpriseSpendLimit, OnDemandSpend } from '../../../../contracts/host/usage.ts';
import { clamp } from '../../../../foundation/clamp.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { isUsedUp, wholePercentUsed } from '../../../../foundation/model/accounts/usedPercent.ts';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { daysBetween } from '../../../../foundation/timing/daysBetween.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { text } from '../messages.ts';

export interface Meter {
  valueLabel: string;
  /** Null for no bar. */
  barPercent: number | null;
  resetLabel: string;
  /** Only for a meter without a bar. */
  hasSpend?: boolean;
}

/** What the plan includes for a week, and how much of it is used. */
export interface IncludedUsage {
  /** Null when nobody knows. */
  percent: number | null;
  nextResetMs: number | null;
  hasNonZeroIncludedLimit: boolean;
}

/** Such as "$12.80", and "$50" for a whole amount. */
export const centsText = (cents: number, locale: string): string =>
  formatMoneyText({ currency: 'USD', minor: cents }, locale, { trailingZeros: 'stripIfInteger' });

export const percentText = (percent: number, locale: string, maximumFractionDigits = 0): string =>
  (percent / 100).toLocaleString(locale, { style: 'percent', maximumFractionDigits });

export const barOf = (percent: number): number => clamp(percent, 0, 100);

export const isFull = (percent: number | null): boolean => percent !== null && isUsedUp(percent);

function resetLabelOf({ say }: Texts, resetMs: number | null, nowMs: number): string {
  if (resetMs === null) return '';
  const leftMs = resetMs - nowMs;
  if (leftMs <= 0) return say(text.resetsToday);
  if (leftMs < HOUR_MS) return say(text.resetsInMinutes, { minutes: Math.ceil(leftMs / MINUTE_MS) });
  if (leftMs < DAY_MS) return say(text.resetsInHours, { hours: Math.round(leftMs / HOUR_MS) });
  return say(text.resetsInDays, { days: daysBetween(nowMs, resetMs) });
}

export const includedUsageMeter = (texts: Texts, usage: IncludedUsage, nowMs: number): Meter => ({
  valueLabel: usage.percent === null ? '' : percentText(wholePercentUsed(usage.percent), texts.locale),
  barPercent: usage.percent === null ? null : barOf(usage.percent),
  resetLabel: resetLabelOf(texts, usage.nextResetMs, nowMs),
});

export function includedUsageDescription(
  { say, locale }: Texts,
  { percent, nextResetMs, hasNonZeroIncludedLimit }: IncludedUsage,
): string | null {
  if (!hasNonZeroIncludedLimit) return null;
  return isFull(percent) && nextResetMs !== null
    ? say(text.upgradeForMore, { date: dateText(nextResetMs, 'longDay', locale) })
    : say(text.includedWeekly);
}

export function onDemandMeter(texts: Texts, spend: OnDemandSpend, nowMs: number): Meter {
  const { usedCents, limitCents, resetTimestampMs } = spend;
  const used = centsText(usedCents, texts.locale);
  const resetLabel = resetLabelOf(texts, resetTimestampMs, nowMs);
  if (limitCents === null) return { valueLabel: used, barPercent: null, resetLabel, hasSpend: usedCents > 0 };
  return {
    valueLabel: `${used} / ${centsText(limitCents, texts.locale)}`,
    // With nothing allowed, anything spent is all of it.
    barPercent: limitCents > 0 ? barOf((usedCents / limitCents) * 100) : barOf(usedCents * 100),
    resetLabel,
  };
}

export interface SpendLimitMeter {
  title: string;
  meter: Meter;
  figure: 'value' | null;
}

/** What a company lets the user spend. A limit of nothing counts as none. */
export function enterpriseSpendLimitMeter(
  texts: Texts,
  { periodEndMs, spentCents, limitCents, onDemandOnly }: EnterpriseSpendLimit,
  nowMs: number,
): SpendLimitMeter {
  const { say, locale } = texts;
  const resetLabel = resetLabelOf(texts, periodEndMs, nowMs);
  if (limitCents === null || limitCents <= 0) {
    const valueLabel = centsText(spentCents, locale);
    return {
      title: say(onDemandOnly ? text.onDemandThisCycle : text.spendThisCycle),
      meter: { valueLabel, barPercent: null, resetLabel, hasSpend: spentCents > 0 },
      figure: 'value',
    };
  }
  const valueLabel = say(text.leftOf, {
    leftLabel: centsText(Math.max(0, limitCents - spentCents), locale),
    limitLabel: centsText(limitCents, locale),
  });
  return {
    title: say(onDemandOnly ? text.onDemandSpendLimit : text.spendLimit),
    meter: { valueLabel, barPercent: barOf((spentCents / limitCents) * 100), resetLabel },
    figure: null,
  };
}
