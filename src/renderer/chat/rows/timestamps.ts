import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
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

export function createTimestampFormats(locale: string, givenTimeZone?: string) {
  const timeOfDay = new Intl.DateTimeFormat(locale, {
    hour: 'numeric',
    minute: '2-digit',
    timeZone: givenTimeZone,
  });
  const { timeZone } = timeOfDay.resolvedOptions();
  const day = { month: 'short', day: 'numeric', timeZone } as const;
  return {
    locale,
    timeZone,
    timeOfDay,
    sameYearDate: new Intl.DateTimeFormat(locale, { ...day, weekday: 'short' }),
    otherYearDate: new Intl.DateTimeFormat(locale, { ...day, year: 'numeric' }),
  };
}

/** Formats are slow to make. They keep the zone that they were made in, so a traveller gets new ones. */
let latest: { key: string; formats: ReturnType<typeof createTimestampFormats> } | undefined;

function formatsFor(locale: string, now: Date) {
  const key = `${locale} ${now.getTimezoneOffset()}`;
  if (latest?.key !== key) latest = { key, formats: createTimestampFormats(locale) };
  return latest.formats;
}

export const formatTimeOfDay = ({ locale }: Texts, timestampMs: number): string =>
  formatsFor(locale, new Date()).timeOfDay.format(timestampMs);

export function formatTranscriptTimestamp(
  { say, locale }: Texts,
  timestampMs: number,
  now = new Date(),
): string {
  const { timeOfDay, sameYearDate, otherYearDate } = formatsFor(locale, now);
  const date = new Date(timestampMs);
  const time = timeOfDay.format(date);
  if (isSameDay(date, now)) return say(text.today, { time });
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (isSameDay(date, yesterday)) return say(text.yesterday, { time });
  const day = date.getFullYear() === now.getFullYear() ? sameYearDate : otherYearDate;
  return say(text.dayAndTime, { 0: day.format(date), time });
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
