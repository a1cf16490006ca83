import type { DiningCard, Restaurant } from '../../../../card-formats/dining/dining.ts';
import { diningTextContext, reservationOutcomeLabel } from '../../../../card-formats/dining/diningTexts.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { cleanRequestText } from '../actions/requestText.ts';
import type { DiningNoticeFacts, DiningSlot } from './diningFacts.ts';
import { joinWithDots, bidiIsolated } from '../travel/resultTexts.ts';
import { text } from './messages.ts';

export interface DiningNoticeView {
  tone: 'positive' | 'caution';
  text: string;
}

/** The prompt, and what stands for it in the conversation. */
type Request = [prompt: string, displayText: string];

export type DiningTexts = ReturnType<typeof diningTexts>;

/** A restaurant's dates and times show as they are in every time zone. Only the time to arrive by is the viewer's. */
export function diningTexts(card: DiningCard, texts: Texts) {
  const { say, locale } = texts;
  const figure = (count: number) => count.toLocaleString(locale);
  const partySize = figure(card.partySize);
  const context = diningTextContext(texts, locale, card.provider);
  const slotOf = ({ date, time }: DiningSlot, language = locale) => {
    const atMs = Date.parse(`${date}T${time}Z`);
    return {
      date: dateText(atMs, 'weekdayAndDay', language, 'UTC'),
      time: dateText(atMs, 'time', language, 'UTC'),
    };
  };

  function noticeOf(notice: DiningNoticeFacts): DiningNoticeView {
    switch (notice.kind) {
      case 'reserved':
        return {
          tone: 'positive',
          text: say(text.reserved, { ...slotOf(notice), partySize: figure(notice.partySize) }),
        };
      case 'waitlisted': {
        const { arriveByMs } = notice;
        const size = figure(notice.partySize);
        if (arriveByMs === undefined)
          return { tone: 'positive', text: say(text.waitlisted, { partySize: size }) };
        const arriveBy = dateText(arriveByMs, 'time', locale);
        return { tone: 'positive', text: say(text.waitlistedArriveBy, { partySize: size, arriveBy }) };
      }
      case 'card_required':
        return { tone: 'caution', text: say(text.cardRequired) };
      case 'no_times':
        return { tone: 'caution', text: say(text.noTimesHere, { time: context.formatTime(notice.time) }) };
    }
  }

  function waitOf({ waitlist, outcome }: Restaurant): string | undefined {
    if (outcome || waitlist?.state !== 'open') return undefined;
    const wait = waitlist.waitMinutes;
    return wait
      ? say(text.waitMinutes, { min: figure(wait.min), max: figure(wait.max) })
      : say(text.waitlistOpen);
  }

  const reservations = card.restaurants.flatMap(({ name, outcome }) => {
    if (!outcome || outcome.kind === 'card_required') return [];
    const dated = outcome.kind === 'reserved' ? { ...outcome, date: slotOf(outcome).date } : outcome;
    return say(text.reservation, {
      name: bidiIsolated(name),
      outcome: reservationOutcomeLabel(context, dated),
    });
  });

  return {
    slotOf,
    noticeOf,
    factsOf: (restaurant: Restaurant) =>
      joinWithDots(
        restaurant.isTest && say(text.testRestaurant),
        waitOf(restaurant),
        ...(restaurant.facts ?? []),
      ) || say(text.restaurant),
    /** What is reserved, or else what was searched for. */
    summary: context.formatList(reservations) || say(text.searched, { ...slotOf(card), partySize }),
    bookRequest(restaurant: Restaurant, slot: DiningSlot): Request {
      const name = cleanRequestText(restaurant.name);
      const { date, time } = slotOf(slot, 'en-US');
      return [
        `Book ${name} for ${card.partySize} at ${cleanRequestText(time)} on ${date}`,
        say(text.book, { name, partySize, ...slotOf(slot) }),
      ];
    },
    waitlistRequest(restaurant: Restaurant): Request {
      const name = cleanRequestText(restaurant.name);
      return [`Join the waitlist at ${name} for ${card.partySize}`, say(text.joinFor, { name, partySize })];
    },
  };
}
