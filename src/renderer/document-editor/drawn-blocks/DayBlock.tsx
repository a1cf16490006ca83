import type { CSSProperties } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { layoutEventLanes } from './eventLanes.ts';
import type { Day } from './fenceData.ts';
import './blocks.css';

const HOUR_PX = 44;
const TOP_PX = 9;
const LABEL_PX = 73;
const MARK_LABEL_PX = 58;

const hourLabel = (hour: number) => `${String(hour).padStart(2, '0')}:00`;

/** One day of a calendar, with its hours downwards. */
export function DayBlock({ start, end, events, mark }: Day) {
  const say = useTranslate();
  const [first, last] = [Math.floor(start), Math.ceil(end)];
  const top = (hour: number) => TOP_PX + (hour - first) * HOUR_PX;
  const lanes = layoutEventLanes(events);
  return (
    <div
      className="tamb-data-day"
      data-document-block="day"
      role="img"
      aria-label={say(text.calendarDay)}
      style={{ blockSize: (last - first) * HOUR_PX + 18 }}
    >
      {Array.from({ length: last - first + 1 }, (_, index) => (
        <div key={index} className="tamb-data-day__hour" style={{ insetBlockStart: index * HOUR_PX }}>
          <span>{hourLabel(first + index)}</span>
          <hr />
        </div>
      ))}
      <div
        className="tamb-data-day__events"
        style={{ insetInlineStart: LABEL_PX, insetInlineEnd: mark ? MARK_LABEL_PX : 0 }}
      >
        {events.map((event, index) => {
          const { lane, laneCount } = lanes[index]!;
          const style: CSSProperties = {
            insetBlockStart: top(event.start) + 2,
            blockSize: Math.max(24, (event.end - event.start) * HOUR_PX - 3),
            insetInlineStart: `calc(${(lane / laneCount) * 100}% + ${lane > 0 ? 2 : 0}px)`,
            inlineSize: `calc(${100 / laneCount}% - ${laneCount > 1 ? 2 : 0}px)`,
          };
          const look = event.isFree ? 'free' : event.isFlagged ? 'flagged' : 'plain';
          return (
            <div key={index} className="tamb-data-day__event" data-look={look} style={style}>
              <span>{event.title}</span>
            </div>
          );
        })}
      </div>
      {mark && (
        <div
          className="tamb-data-day__mark"
          style={{ insetBlockStart: top(mark.at), insetInlineStart: LABEL_PX }}
        >
          <i />
          <hr />
          <b style={{ inlineSize: MARK_LABEL_PX }}>{mark.label}</b>
        </div>
      )}
    </div>
  );
}
