import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { flag, nonBlankText, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { MAX_SPAN_MS } from './eventWindow.ts';
import { dayText, instantText, localMidnight, type NamedTime, timeText } from '../localTime.ts';
import { namedTime } from '../timeShapes.ts';
import { invalidInput, quoted, ToolError } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import { checkedInput } from '../toolInput.ts';
import { type Container, containerTitled, isTitledAs, titleMismatch } from '../writeTargets.ts';
import type { CalendarEvent, CalendarSource } from './calendarSource.ts';
import { startOf, summaryOf } from './eventSummaries.ts';
import { changedTimes, newTimes, storedTimes } from './eventTimes.ts';

const details = { end: rpcOptional(namedTime), location: rpcOptional(text), notes: rpcOptional(text) };
const actionShape = rpcObject({ id: rpcOptional(nonEmptyText), delete: rpcOptional(flag) });
const targetShape = rpcObject({ id: nonEmptyText, currentTitle: text, currentStart: namedTime });
const changesShape = rpcObject({
  title: rpcOptional(nonBlankText),
  start: rpcOptional(namedTime),
  ...details,
});
const newEventShape = rpcObject({
  title: nonBlankText,
  start: namedTime,
  calendar: rpcOptional(nonBlankText),
  ...details,
});

/** An existing event is touched only when id, title and start all name it. */
type Target = Checked<typeof targetShape>;

interface Calendars {
  source: CalendarSource;
  calendars: Container[];
}

const startTextOf = (event: CalendarEvent) => timeText({ ms: startOf(event), allDay: event.allDay });

function startsAt(event: CalendarEvent, { ms, allDay }: NamedTime): boolean {
  if (event.allDay) return localMidnight(startOf(event)) === ms;
  // The Bot knows the start only to the second.
  return !allDay && Math.floor(startOf(event) / 1000) === Math.floor(ms / 1000);
}

async function checkWritable(
  { source, calendars }: Calendars,
  event: CalendarEvent,
  target: Target,
  verb: 'change' | 'delete',
) {
  const { id, currentTitle, currentStart } = target;
  const title = quoted(event.title);
  if (!isTitledAs(event, currentTitle))
    throw titleMismatch(
      { noun: 'event', found: event, currentTitle },
      await source.listEvents(calendars, startOf(event) - MAX_SPAN_MS, startOf(event) + MAX_SPAN_MS),
      (other) => `${quoted(other.title)} (id ${other.id}, starts ${instantText(startOf(other))})`,
    );
  if (event.repeats)
    throw new ToolError(
      'unsupported',
      `${title} repeats, and this tool only changes and deletes one-time events, so nothing changed. The user can ${verb} it in their Calendar app.`,
    );
  const calendar = calendars.find((candidate) => candidate.id === event.calendarId);
  if (calendar && !calendar.allowsModifications)
    throw new ToolError(
      'not_writable',
      `${title} is in the calendar ${quoted(calendar.title)}, which doesn't allow changes, so nothing changed.`,
    );
  if (!startsAt(event, currentStart))
    throw new ToolError(
      'target_mismatch',
      `${title} (id ${id}) starts ${startTextOf(event)}, not ${timeText(currentStart)}, so nothing changed. Confirm with the user which event they mean, then read the calendar again for its id, title, and start.`,
    );
  if (event.allDay && !currentStart.allDay)
    throw new ToolError(
      'invalid_input',
      `${title} (id ${id}) is an all-day event, so nothing changed. Pass currentStart as just its date, ${dayText(startOf(event))}, so the approval card names the day rather than midnight.`,
    );
}

async function deleteEvent({ source, calendars }: Calendars, target: Target) {
  const { id, currentTitle, currentStart } = target;
  const event = await source.findEvent(id);
  if (event) {
    await checkWritable({ source, calendars }, event, target, 'delete');
    await source.deleteEvent(id);
    return { action: 'deleted', event: summaryOf(event, calendars) };
  }
  // Syncing can give an event a new id.
  const nearby = await source.listEvents(calendars, currentStart.ms - DAY_MS, currentStart.ms + DAY_MS);
  const other = nearby.find((listed) => startsAt(listed, currentStart) && isTitledAs(listed, currentTitle));
  if (!other) return { action: 'alreadyGone', id };
  throw new ToolError(
    'not_found',
    `no event has id ${id}, but ${quoted(other.title)} (id ${other.id}) starts ${startTextOf(other)}, so nothing was deleted. Confirm with the user that they mean this event, then delete it by id ${other.id}.`,
  );
}

async function changeEvent(
  { source, calendars }: Calendars,
  target: Target,
  { start, end, ...fields }: Checked<typeof changesShape>,
) {
  const event = await source.findEvent(target.id);
  if (!event)
    throw new ToolError(
      'not_found',
      `no event on this Mac has id ${target.id}, so nothing changed. Read the calendar again for its id.`,
    );
  await checkWritable({ source, calendars }, event, target, 'change');
  const times = changedTimes(event, start, end);
  const updated = await source.updateEvent(target.id, {
    ...fields,
    ...(times && storedTimes(times, { keepsZone: !event.allDay })),
  });
  return { action: 'updated', event: summaryOf(updated, calendars) };
}

export async function writeCalendar(source: CalendarSource, input: unknown): Promise<object> {
  const open = async () => ({ source, calendars: await source.eventCalendars() });
  const action = checkedInput(TOOL.writeCalendar, actionShape, input);
  if (action.delete || action.id) {
    const target = checkedInput(TOOL.writeCalendar, targetShape, input);
    if (action.delete) return deleteEvent(await open(), target);
    const changes = checkedInput(TOOL.writeCalendar, changesShape, input);
    if (Object.keys(changes).length === 0)
      throw invalidInput(TOOL.writeCalendar, 'nothing to change was given');
    return changeEvent(await open(), target, changes);
  }

  const { calendar, start, end, ...fields } = checkedInput(TOOL.writeCalendar, newEventShape, input);
  const times = storedTimes(newTimes(start, end));
  const { calendars } = await open();
  const calendarId = calendar ? containerTitled(calendar, calendars, 'calendar').id : null;
  return {
    action: 'created',
    event: summaryOf(await source.createEvent(calendarId, { ...fields, ...times }), calendars),
  };
}
