import type { RichTexts } from '../../../foundation/messages/texts.ts';
import { text } from '../messages.ts';

const HOUR_MS = 3_600_000;

/** Whether so much time has passed that a reader wants to know when the talk went on. */
export function hasPause(beforeMs: number | null, afterMs: number): boolean {
  return beforeMs === null || afterMs - beforeMs > HOUR_MS || dayOf(beforeMs) !== dayOf(afterMs);
}

export function formatTranscriptTimestamp(
  { say, locale }: Pick<RichTexts, 'say' | 'locale'>,
  timestampMs: number,
  now = new Date(),
): string {
  const date = new Date(timestampMs);
  const time = date.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' });
  if (dayOf(timestampMs) === dayOf(now.getTime())) return say(text.today, { time });
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (dayOf(timestampMs) === dayOf(yesterday.getTime())) return say(text.yesterday, { time });
  const isThisYear = date.getFullYear() === now.getFullYear();
  const day = date.toLocaleDateString(locale, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    ...(!isThisYear && { year: 'numeric' }),
  });
  return say(text.dayAndTime, { day, time });
}

const dayOf = (timestampMs: number) => new Date(timestampMs).toDateString();
