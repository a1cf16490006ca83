import type { Texts } from '../../../foundation/messages/texts.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

const PERIOD_DAYS = 7;

/** Such as "Resets Monday at 9:00 AM". Empty while nobody knows. */
export function resetsInText({ say, locale }: Texts, nextResetMs: number | null, nowMs: number): string {
  if (nextResetMs === null) return '';
  const time = dateText(nextResetMs, 'time', locale);
  const isToday = dateText(nextResetMs, 'date', locale) === dateText(nowMs, 'date', locale);
  return isToday
    ? say(text.resetsToday, { time })
    : say(text.resets, { day: dateText(nextResetMs, 'weekday', locale), time });
}

/** How many days the rest will last at the week's pace so far. Null if it lasts until the reset. */
export function daysLeftAtPace(
  usedPercent: number,
  nextResetMs: number | null,
  nowMs: number,
): number | null {
  if (nextResetMs === null) return null;
  const daysToReset = (nextResetMs - nowMs) / DAY_MS;
  const daysSoFar = PERIOD_DAYS - daysToReset;
  if (daysToReset <= 0 || daysSoFar <= 0) return null;
  const daysLeft = Math.round(((100 - usedPercent) / usedPercent) * daysSoFar);
  return daysLeft >= 1 && daysLeft < daysToReset ? daysLeft : null;
}
