import type { Texts } from '../../foundation/messages/texts.ts';
import { passes } from '../checks/checks.ts';
import { isCardLink, timeOfDay } from '../checks/commonFields.ts';
import type { DiningOutcome, DiningProvider } from './dining.ts';
import { text } from './messages.ts';

const PROVIDER_NAMES: Record<DiningProvider, string> = { yelp: 'Yelp' };

export interface DiningTextContext {
  texts: Texts;
  providerName: string;
  formatTime(time: string): string;
  formatList(items: readonly string[]): string;
}

/** Read and written as UTC, so that no time zone shifts the restaurant's own clock. */
function formatTimeOfDay(locale: string, time: string): string {
  if (!passes(timeOfDay, time)) return time;
  const format = new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' });
  return format.format(Date.parse(`1970-01-01T${time}Z`));
}

export function diningTextContext(texts: Texts, locale: string, provider: DiningProvider): DiningTextContext {
  const lists = new Intl.ListFormat(locale, { type: 'conjunction', style: 'narrow' });
  return {
    texts,
    providerName: PROVIDER_NAMES[provider],
    formatTime: (time) => formatTimeOfDay(locale, time),
    formatList: (items) => lists.format(items),
  };
}

const markdownLink = (label: string, url: string) => `[${label}](<${url}>)`;

/** The outcome as it stands in the Bot's message: always English. */
export function reservationOutcomeText(providerName: string, outcome: DiningOutcome): string {
  switch (outcome.kind) {
    case 'reserved':
      return `reserved ${outcome.date} ${formatTimeOfDay('en-US', outcome.time)} for ${outcome.partySize}`;
    case 'waitlisted': {
      const { partySize, onMyWayMinutes: minutes } = outcome;
      return minutes
        ? `on the way for ${partySize}, arriving in ${minutes.min}-${minutes.max} min`
        : `on the waitlist for ${partySize}`;
    }
    case 'card_required':
      return isCardLink(outcome.reserveUrl)
        ? `needs a card to book: ${markdownLink(`finish on ${providerName}`, outcome.reserveUrl)}`
        : `needs a card to book on ${providerName}`;
  }
}

export function reservationOutcomeLabel(context: DiningTextContext, outcome: DiningOutcome): string {
  const { texts, providerName: provider } = context;
  const { partySize } = outcome;
  switch (outcome.kind) {
    case 'reserved':
      return texts.say(text.reserved, {
        date: outcome.date,
        time: context.formatTime(outcome.time),
        partySize,
      });
    case 'waitlisted': {
      const minutes = outcome.onMyWayMinutes;
      return minutes
        ? texts.say(text.onTheWay, { partySize, min: minutes.min, max: minutes.max })
        : texts.say(text.waitlisted, { partySize });
    }
    case 'card_required': {
      if (!isCardLink(outcome.reserveUrl)) return texts.say(text.cardRequired, { provider });
      const link = markdownLink(texts.say(text.finishOn, { provider }), outcome.reserveUrl);
      return texts.say(text.cardRequiredWithLink, { link });
    }
  }
}
