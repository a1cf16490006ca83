import { isUnknownRecord } from '../../validate/records.ts';
import { nextRunAfter } from './nextRun.ts';
import { readSchedule } from './schedule.ts';

/** Its `type` says which fields it has. A `cron` trigger that says `once` fires at its schedule's first time only. */
export type Trigger = Readonly<Record<string, unknown>>;

export interface TimedRoutine {
  trigger: Trigger;
  createdAt: number;
  /** Time of the next run, as the box or backend has worked it out. */
  nextRunAt?: number | null | undefined;
}

/** A routine may listen for several things. */
export const listenersOf = ({ trigger }: Pick<TimedRoutine, 'trigger'>): Trigger[] =>
  trigger.type === 'group' && Array.isArray(trigger.listeners)
    ? trigger.listeners.filter(isUnknownRecord)
    : [trigger];

export const listenerSpecHasType = (trigger: Trigger, type: string): boolean =>
  listenersOf({ trigger }).some((listener) => listener.type === type);

export const hasWrongSchedule = (routine: Pick<TimedRoutine, 'trigger'>): boolean =>
  listenersOf(routine).some(
    ({ type, schedule }) =>
      type === 'cron' && typeof schedule === 'string' && readSchedule(schedule).kind === 'wrong',
  );

const firingAfter = ({ type, schedule }: Trigger, afterMs: number, timeZone: string) =>
  type === 'cron' && typeof schedule === 'string'
    ? nextRunAfter(readSchedule(schedule), afterMs, timeZone)
    : null;

/** Whether the one time of a one-time routine has passed. */
export const isSpent = ({ trigger, createdAt }: TimedRoutine, nowMs: number, timeZone: string): boolean =>
  trigger.once === true && (firingAfter(trigger, createdAt, timeZone) ?? Infinity) <= nowMs;

/** Null for a routine that no clock will start. */
export function nextRunOf(routine: TimedRoutine, nowMs: number, timeZone: string): number | null {
  const { nextRunAt, createdAt } = routine;
  if (nextRunAt != null && nextRunAt > nowMs) return nextRunAt;
  const coming = listenersOf(routine)
    .flatMap((trigger) => firingAfter(trigger, trigger.once === true ? createdAt : nowMs, timeZone) ?? [])
    .filter((atMs) => atMs > nowMs);
  return coming.length > 0 ? Math.min(...coming) : null;
}
