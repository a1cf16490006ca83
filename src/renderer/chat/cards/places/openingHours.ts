import type { PlaceRecord } from '../../../../card-formats/places/places.ts';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { DAY_MINUTES, type DayLine, type HoursSlot, type MinuteSpan, readWeekday } from './readWeekday.ts';

export type OpenState = 'open' | 'closed' | 'unknown';
export type PlaceTimes = Pick<PlaceRecord, 'openingHours' | 'utcOffsetMinutes'>;
type OpenSlot = { kind: 'allDay' } | ({ kind: 'span' } & MinuteSpan);

export interface Week {
  /** Today first, when that is known. */
  days: (DayLine & { key: string; isToday: boolean })[];
  todaySlots: HoursSlot[] | undefined;
  openSlot: OpenSlot | undefined;
}

export interface LocalInstant {
  atMs: number;
  utcOffsetMinutes: number | undefined;
}

export type NextChange =
  | { kind: 'closes'; at: LocalInstant }
  | { kind: 'opens'; at: LocalInstant; isLaterDay: boolean }
  | { kind: 'none' };

export type HoursDetail = NextChange | OpenSlot | { kind: 'today'; slots: HoursSlot[] };

/** The place's own clock, to be read in UTC. Without an offset, the viewer's is the best guess. */
export const wallClockOf = ({ atMs, utcOffsetMinutes }: LocalInstant): Date =>
  new Date(Math.min(8e15, atMs) + (utcOffsetMinutes ?? -new Date(atMs).getTimezoneOffset()) * MINUTE_MS);

const minuteOfDay = (clock: Date) => clock.getUTCHours() * 60 + clock.getUTCMinutes();
const dayNumberOf = (at: LocalInstant) => Math.floor(wallClockOf(at).getTime() / DAY_MS);

function spansOn(lines: readonly DayLine[], weekday: number): MinuteSpan[] {
  const slots = lines.find((line) => line.weekday === weekday)?.slots ?? [];
  return slots.flatMap((slot) => {
    if (slot.kind === 'allDay') return { startMinute: 0, endMinute: DAY_MINUTES };
    return slot.kind === 'span' ? slot : [];
  });
}

function openSlotOf(lines: readonly DayLine[], clock: Date, closesAtMinute?: number): OpenSlot | undefined {
  const [weekday, minute] = [clock.getUTCDay(), minuteOfDay(clock)];
  const pick = [
    ...spansOn(lines, weekday).filter(
      ({ startMinute, endMinute }) => startMinute <= minute && minute < endMinute,
    ),
    ...spansOn(lines, (weekday + 6) % 7).filter(({ endMinute }) => minute < endMinute - DAY_MINUTES),
  ].find(({ endMinute }) => closesAtMinute === undefined || endMinute % DAY_MINUTES === closesAtMinute);
  if (!pick) return undefined;
  const { startMinute, endMinute } = pick;
  return endMinute - startMinute >= DAY_MINUTES
    ? { kind: 'allDay' }
    : { kind: 'span', startMinute, endMinute };
}

export function weekOf(place: PlaceTimes, nowMs: number, locale: string): Week {
  const { openingHours, utcOffsetMinutes } = place;
  const lines = (openingHours?.weekdayDescriptions ?? []).map((line) => readWeekday(line, locale));
  const clock = utcOffsetMinutes === undefined ? undefined : wallClockOf({ atMs: nowMs, utcOffsetMinutes });
  const today = clock ? lines.findIndex(({ weekday }) => weekday === clock.getUTCDay()) : -1;
  const days = lines.map((line, index) => ({ ...line, key: String(index), isToday: index === today }));
  // On a holiday the place closes at another time than its week says.
  const closing = nextChangeOf(place, 'open', nowMs);
  return {
    days: today > 0 ? [...days.slice(today), ...days.slice(0, today)] : days,
    todaySlots: lines[today]?.slots,
    openSlot:
      clock &&
      openSlotOf(lines, clock, closing.kind === 'closes' ? minuteOfDay(wallClockOf(closing.at)) : undefined),
  };
}

/** How long a bare "open now" is taken for true. */
const BARE_WORD_MS = HOUR_MS;

/**
 * A card can outlast what the provider knew. `openNow` holds until the next change that the provider named; then the
 * weekly hours decide. `toldAtMs` is when the provider was asked.
 */
export function openStateOf(
  { openingHours }: PlaceTimes,
  { openSlot, todaySlots }: Week,
  nowMs: number,
  toldAtMs: number,
): OpenState {
  const { openNow, nextOpenTimeMs = Infinity, nextCloseTimeMs = Infinity } = openingHours ?? {};
  const nextMs = Math.min(nextOpenTimeMs, nextCloseTimeMs);
  if (Number.isFinite(nextMs) && nowMs < nextMs)
    return (openNow ?? nextMs === nextCloseTimeMs) ? 'open' : 'closed';
  if (openSlot) return 'open';
  if (todaySlots?.length) return todaySlots.every(({ kind }) => kind !== 'text') ? 'closed' : 'unknown';
  return openNow && nowMs < toldAtMs + BARE_WORD_MS ? 'open' : 'unknown';
}

/** Ignores a change that has passed. */
export function nextChangeOf(
  { openingHours: hours, utcOffsetMinutes }: PlaceTimes,
  state: OpenState,
  nowMs: number,
): NextChange {
  const { nextOpenTimeMs = 0, nextCloseTimeMs = 0 } = hours ?? {};
  if (state === 'open' && nextCloseTimeMs > nowMs)
    return {
      kind: 'closes',
      at: { atMs: nextCloseTimeMs, utcOffsetMinutes: hours?.nextCloseUtcOffsetMinutes ?? utcOffsetMinutes },
    };
  if (state !== 'closed' || nextOpenTimeMs <= nowMs) return { kind: 'none' };
  const at = { atMs: nextOpenTimeMs, utcOffsetMinutes: hours?.nextOpenUtcOffsetMinutes ?? utcOffsetMinutes };
  const now = { atMs: nowMs, utcOffsetMinutes: utcOffsetMinutes ?? at.utcOffsetMinutes };
  return { kind: 'opens', at, isLaterDay: dayNumberOf(at) > dayNumberOf(now) };
}

export function hoursDetailOf(
  place: PlaceTimes,
  state: OpenState,
  { openSlot, todaySlots }: Week,
  nowMs: number,
): HoursDetail {
  if (state === 'unknown')
    return todaySlots?.length ? { kind: 'today', slots: todaySlots } : { kind: 'none' };
  return (state === 'open' && openSlot) || nextChangeOf(place, state, nowMs);
}
