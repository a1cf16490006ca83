import { calendarEventOf } from '../../../../../card-formats/calendarEvent.ts';
import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { calendarDayTimeline } from '../../../cards/calendar/dayTimeline.ts';
import { rowMeasures } from '../../../entry-views/shell/rowMeasures.ts';
import { cardFrameHeight, cardMeasures, cardSectionHeight } from './measures.ts';

const TIMELINE_PX = 160;
const ALL_DAY_PX = 24;
const GUEST_PX = 20;
const GUEST_GAP_PX = 6;

/** Null for any other entry. */
export function calendarEventCardHeight(entry: TranscriptEntry): number | null {
  const event = entry.kind === 'send-message' && calendarEventOf(entry);
  if (!event) return null;
  if (event.status !== 'pending') return rowMeasures.systemLinePx;
  const { headerWithSubtitlePx, linePx, smallLinePx, footerPx } = cardMeasures;
  const { guests, location } = event;
  return cardFrameHeight(
    headerWithSubtitlePx,
    cardSectionHeight(TIMELINE_PX + (calendarDayTimeline(event, '').allDay.length > 0 ? ALL_DAY_PX : 0)),
    guests.length && cardSectionHeight(smallLinePx, guests.length * (GUEST_PX + GUEST_GAP_PX) - GUEST_GAP_PX),
    location
      ? cardSectionHeight(smallLinePx, (location.name ? linePx : 0) + (location.address ? smallLinePx : 0))
      : 0,
    footerPx,
  );
}
