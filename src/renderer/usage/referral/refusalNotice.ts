import type { ReferralOutcome } from '../../../contracts/host/methods/teams.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

export type InviteRefusal = Exclude<ReferralOutcome, { kind: 'sent' } | { kind: 'unconfirmed' }>;

export interface RefusalNotice {
  kind: InviteRefusal['kind'];
  title: string;
  description: string;
  /** Nothing can be sent until something has changed. */
  blocksSend: boolean;
  /** It concerns the address that was entered. */
  isAboutAddress: boolean;
}

/** A wait that isn't worth closing the dialog for. */
const SHORT_WAIT_MS = MINUTE_MS;

const words: Record<
  Exclude<InviteRefusal['kind'], 'rate-limited'>,
  { title: MessageId; description: MessageId; blocksSend?: true; isAboutAddress?: true }
> = {
  'not-eligible': { title: text.notEligibleTitle, description: text.notEligibleDetail, blocksSend: true },
  'invalid-email': { title: text.invalidTitle, description: text.invalidDetail, isAboutAddress: true },
  'self-invite': { title: text.selfTitle, description: text.selfDetail, isAboutAddress: true },
  unavailable: { title: text.unavailableTitle, description: text.unavailableDetail },
};

export function bonfireRefusalNotice(texts: Texts, refusal: InviteRefusal, nowMs: number): RefusalNotice {
  const { say } = texts;
  const { kind } = refusal;
  if (kind !== 'rate-limited') {
    const { title, description, blocksSend = false, isAboutAddress = false } = words[kind];
    return { kind, title: say(title), description: say(description), blocksSend, isAboutAddress };
  }
  const waitMs = (refusal.retryAfterMs ?? 0) - nowMs;
  return waitMs > 0 && waitMs <= SHORT_WAIT_MS
    ? {
        kind,
        title: say(text.oneMomentTitle),
        description: say(text.oneMomentDetail),
        blocksSend: false,
        isAboutAddress: false,
      }
    : {
        kind,
        title: say(text.tooManyTitle),
        description: bonfireRetryTimeText(texts, refusal.retryAfterMs, nowMs),
        blocksSend: true,
        isAboutAddress: false,
      };
}

/** When the next invite can be sent. */
function bonfireRetryTimeText({ say, locale }: Texts, retryAfterMs: number | null, nowMs: number): string {
  if (retryAfterMs === null || retryAfterMs <= nowMs) return say(text.retryLater);
  const time = dateText(retryAfterMs, 'time', locale);
  const isToday = dateText(retryAfterMs, 'date', locale) === dateText(nowMs, 'date', locale);
  return isToday
    ? say(text.retryToday, { time })
    : say(text.retryOnDay, { day: dateText(retryAfterMs, 'day', locale), time });
}
