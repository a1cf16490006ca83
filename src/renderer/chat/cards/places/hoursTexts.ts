import type { RichTexts } from '../../../../foundation/messages/texts.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { type HoursDetail, wallClockOf } from './openingHours.ts';
import { type DayLine, type HoursSlot, weekdayName } from './readWeekday.ts';
import { text } from './messages.ts';

export function hoursTextsOf({ say, locale }: RichTexts) {
  const timeText = (wallClockMs: number) => dateText(wallClockMs, 'time', locale, 'UTC');

  function slotText(slot: HoursSlot): string {
    if (slot.kind === 'span')
      return `${timeText(slot.startMinute * MINUTE_MS)} – ${timeText(slot.endMinute * MINUTE_MS)}`;
    return slot.kind === 'text' ? slot.text : say(text[slot.kind]);
  }

  function detailText(detail: HoursDetail): string | undefined {
    if (detail.kind === 'none') return undefined;
    if (detail.kind === 'today')
      return new Intl.ListFormat(locale, { type: 'unit' }).format(detail.slots.map(slotText));
    if (detail.kind === 'span' || detail.kind === 'allDay') return slotText(detail);
    const clock = wallClockOf(detail.at);
    const time = timeText(clock.getTime());
    if (detail.kind === 'closes') return say(text.closes, { time });
    return detail.isLaterDay
      ? say(text.opensOnDay, { day: weekdayName(clock.getUTCDay(), locale, 'shortWeekday'), time })
      : say(text.opens, { time });
  }

  const dayText = ({ weekday, label }: DayLine) =>
    weekday === undefined ? label : weekdayName(weekday, locale);
  return { slotText, detailText, dayText };
}
