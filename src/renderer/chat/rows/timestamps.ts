import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { entryTimestampOf, sendNonceOf } from './entryTraits.ts';
import { text } from './messages.ts';

/** Whether so much time has passed that a reader wants to know when the talk went on. */
export function hasPause(beforeMs: number | null, afterMs: number): boolean {
  return (
    beforeMs === null || afterMs - beforeMs > HOUR_MS || !isSameDay(new Date(beforeMs), new Date(afterMs))
  );
}

const isSameDay = (a: Date, b: Date) =>
  a.getDate() === b.getDate() && a.getMonth() === b.getMonth() && a.getFullYear() === b.getFullYear();

export const formatTimeOfDay = ({ locale }: Texts, timestampMs: number): string =>
  dateText(timestampMs, 'time', locale);

export function formatTranscriptTimestamp(
  { say, locale }: Texts,
  timestampMs: number,
  now = new Date(serviceClock.now()),
): string {
  const date = new Date(timestampMs);
  const time = dateText(date, 'time', locale);
  if (isSameDay(date, now)) return say(text.today, { time });
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (isSameDay(date, yesterday)) return say(text.yesterday, { time });
  const isThisYear = date.getFullYear() === now.getFullYear();
  return say(text.dayAndTime, { 0: dateText(date, isThisYear ? 'weekdayAndDay' : 'date', locale), time });
}

/** The same list when it is in order. Attachments go by the time of the message that they were sent with. */
export function orderByTimestamp(entries: readonly TranscriptEntry[]): readonly TranscriptEntry[] {
  const timesBySend = new Map<string | null, number>();
  for (const entry of entries) {
    const nonce = entry.kind === 'message' ? sendNonceOf(entry) : null;
    const timestampMs = entryTimestampOf(entry);
    if (nonce !== null && timestampMs !== null) timesBySend.set(nonce, timestampMs);
  }
  let previousMs = 0;
  let isOrdered = true;
  const timed = entries.map((entry) => {
    const atMs = timesBySend.get(sendNonceOf(entry)) ?? entryTimestampOf(entry) ?? previousMs;
    if (atMs < previousMs) isOrdered = false;
    previousMs = atMs;
    return { entry, atMs };
  });
  return isOrdered ? entries : timed.sort((a, b) => a.atMs - b.atMs).map(({ entry }) => entry);
}
