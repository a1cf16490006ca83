import { nightsOf, type Stay } from '../../../../card-formats/hotels/stay.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dateRangeText } from '../../../platform/messages/dateTexts.ts';
import { joinWithDots } from '../travel/resultTexts.ts';
import { text } from './messages.ts';

/** The dates are the hotel's own: read and written as UTC, so that no time zone shifts them. */
export function staySummary(stay: Stay, { say, locale }: Texts) {
  const { adults, rooms, childAges } = stay;
  const people = [say(text.adults, { adults })];
  if (childAges.length > 0) people.push(say(text.children, { children: childAges.length }));
  return {
    dates: dateRangeText(Date.parse(stay.checkInDate), Date.parse(stay.checkOutDate), 'day', locale, 'UTC'),
    nights: say(text.nights, { nights: nightsOf(stay) }),
    guests: joinWithDots(
      new Intl.ListFormat(locale).format(people),
      rooms > 1 && say(text.roomCount, { rooms }),
    ),
  };
}
