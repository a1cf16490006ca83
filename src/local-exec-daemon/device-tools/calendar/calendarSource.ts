import { flag, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import type { Companion } from '../companion.ts';
import { storedInstant } from '../timeShapes.ts';
import { container } from '../writeTargets.ts';

const event = rpcObject({
  id: text,
  title: text,
  startDate: storedInstant,
  endDate: storedInstant,
  allDay: flag,
  status: rpcOptional(rpcNullable(text)),
  calendarId: text,
  location: rpcOptional(rpcNullable(text)),
  repeats: flag,
});
export type CalendarEvent = Checked<typeof event>;

const eventReply = rpcObject({ event });
const isCancelled = ({ status }: CalendarEvent) => status === 'canceled' || status === 'cancelled';

export const calendarSourceOf = ({ read, write }: Companion) => ({
  eventCalendars: async () =>
    (await read('calendar/calendars', {}, rpcObject({ calendars: rpcArray(container) }))).calendars,

  /** Lists events, but no cancelled ones. */
  async listEvents(calendars: readonly { id: string }[], fromMs: number, toMs: number) {
    const range = { calendarIds: calendars.map(({ id }) => id), from: new Date(fromMs), to: new Date(toMs) };
    const { events } = await read('calendar/events', range, rpcObject({ events: rpcArray(event) }));
    return events.filter((listed) => !isCancelled(listed));
  },

  // A request's own `id` belongs to the envelope.
  findEvent: async (eventId: string) =>
    (await read('calendar/find', { eventId }, rpcObject({ event: rpcNullable(event) }))).event,
  /** Null for the user's default calendar. */
  createEvent: async (calendarId: string | null, fields: object) =>
    (await write('calendar/create', { calendarId, fields }, eventReply)).event,
  updateEvent: async (eventId: string, fields: object) =>
    (await write('calendar/update', { eventId, fields }, eventReply)).event,
  deleteEvent: (eventId: string) => write('calendar/delete', { eventId }, rpcObject({})),
});
export type CalendarSource = ReturnType<typeof calendarSourceOf>;
