import type { CalendarEvent } from '../../../../card-formats/calendarEvent.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { calendarDayTimeline, type TimelineItem } from './dayTimeline.ts';
import { text } from './messages.ts';

export function DayTimelineView({ event }: { event: CalendarEvent }) {
  const { say, locale } = useTexts();
  const { hours, allDay, blocks } = calendarDayTimeline(event, event.subject);
  const look = ({ title, isProposed }: TimelineItem) => ({
    className: 'tamb-calendar__block',
    'data-proposed': isProposed || undefined,
    children: <bdi>{title.trim() || say(text.noTitle)}</bdi>,
  });
  return (
    <div className="tamb-calendar__timeline" role="group" aria-label={say(text.day)}>
      {allDay.length > 0 && (
        <>
          <span className="tamb-calendar__all-day-label">{say(text.allDay)}</span>
          <ul className="tamb-calendar__all-day">
            {allDay.map((item, index) => (
              <li key={`${index}/${item.title}`} {...look(item)} />
            ))}
          </ul>
        </>
      )}
      <div className="tamb-calendar__hours" aria-hidden>
        {hours.map((hour) => (
          <span key={hour.getTime()}>{dateText(hour, 'hour', locale)}</span>
        ))}
      </div>
      <ul className="tamb-calendar__blocks">
        {blocks.map((block, index) => (
          <li
            key={`${index}/${block.title}`}
            {...look(block)}
            style={{
              top: `${block.topPercent}%`,
              height: `${block.heightPercent}%`,
              insetInline: `${block.insetStartPercent}% ${block.insetEndPercent}%`,
            }}
          />
        ))}
      </ul>
    </div>
  );
}
