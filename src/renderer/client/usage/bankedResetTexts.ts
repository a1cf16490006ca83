import type { BankedResetRefusal } from '../../../contracts/host/usage.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

export interface ReadyReset {
  /** Until the regular reset: 0 for today, null when nobody knows. */
  daysUntilReset: number | null;
  /** When the saved one ends. */
  expiresAtMs: number | null;
}

/** What using a saved reset does. */
export function bankedResetReadyText(
  { say, locale }: Texts,
  { daysUntilReset: count, expiresAtMs }: ReadyReset,
): string {
  if (expiresAtMs === null) {
    if (count === null) return say(text.resetReady);
    return count === 0 ? say(text.resetReadyToday) : say(text.resetReadyInDays, { count });
  }
  const date = dateText(expiresAtMs, 'day', locale);
  if (count === null) return say(text.resetReadyExpires, { date });
  return count === 0
    ? say(text.resetReadyTodayExpires, { date })
    : say(text.resetReadyInDaysExpires, { count, date });
}

/** Such as "Sat, 2:05 PM". */
export const resetTimeText = (atMs: number, locale: string): string =>
  dateText(atMs, 'shortWeekdayAndTime', locale);

/** Why a saved reset wasn't used. */
export function bankedResetRefusalText({ say, locale }: Texts, refusal: BankedResetRefusal): string {
  switch (refusal.kind) {
    case 'signed-out':
      return say(text.signInToReset);
    case 'already-applied':
      return say(text.alreadyReset);
    case 'too-recent':
      return say(text.resetTooRecent, { when: resetTimeText(refusal.retryAfterMs, locale) });
    case 'unavailable':
    case 'failed':
      return say(text.resetFailed);
  }
}
