import { type Checked, flag, listOf, optional, passes, record, satisfying } from './checks/checks.ts';
import { epochMs } from './checks/commonFields.ts';
import type { SendMessageEntry } from './transcriptEntry.ts';

/** The answer that sends the invite. */
export const CALENDAR_SEND_VALUE = 'send';

const anyText = satisfying((value): value is string => typeof value === 'string');
const span = { subject: anyText, startMs: epochMs, endMs: epochMs, isAllDay: optional(flag) };
const guest = record({
  name: anyText,
  email: optional(anyText),
  isSelf: optional(flag),
  isOptional: optional(flag),
});

const calendarEvent = record(
  {
    ...span,
    guests: listOf(guest, 0, 500),
    location: optional(record({ name: optional(anyText), address: optional(anyText) })),
    /** `pending` while the invite can be sent. */
    status: anyText,
    /** The user's other events on that day. */
    dayEvents: optional(listOf(record(span), 0, 200)),
  },
  { endMs: ({ startMs, endMs }) => endMs >= startMs },
);

/** An event that a Bot proposes. */
export type CalendarEvent = Checked<typeof calendarEvent>;

export const calendarEventOf = ({ message: { type, event } }: SendMessageEntry): CalendarEvent | null =>
  type === 'calendar-event' && passes(calendarEvent, event) ? event : null;
