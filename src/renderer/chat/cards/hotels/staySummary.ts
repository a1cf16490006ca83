import { nightsOf, type Stay } from '../../../../card-formats/hotels/stay.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dotted } from '../travel/resultTexts.ts';
import { text } from './messages.ts';

/** The dates are the hotel's own: read and written as UTC, no time zone shifts them. */
export function staySummary(stay: Stay, { say, locale }: Texts) {
  const { adults, rooms, childAges } = stay;
  const people = [say(text.adults, { adults })];
  if (childAges.length > 0) people.push(say(text.children, { children: childAges.length }));
  const days = new Intl.DateTimeFormat(locale, { month: 'short', day: 'numeric', timeZone: 'UTC' });
  return {
    dates: days.formatRange(Date.parse(stay.checkInDate), Date.parse(stay.checkOutDate)),
    nights: say(text.nights, { nights: nightsOf(stay) }),
    guests: dotted(new Intl.ListFormat(locale).format(people), rooms > 1 && say(text.roomCount, { rooms })),
  };
}
