import { getOrAdd } from '../../getOrAdd.ts';
import { calendarUnits, later } from './calendarUnits.ts';
import { readDate } from './dateFormats.ts';
import type { GanttChart, WrittenTask } from './parse.ts';
import type { Interval } from './timeAxis.ts';

export interface Task extends Pick<WrittenTask, 'name' | 'section' | 'tags'> {
  start: Date;
  end: Date;
}

const DURATIONS: Record<string, Interval> = {
  ms: ['millisecond', 1],
  s: ['second', 1],
  m: ['minute', 1],
  h: ['hour', 1],
  d: ['day', 1],
  w: ['day', 7],
  M: ['month', 1],
  y: ['year', 1],
};
const MOST_SKIPPED_DAYS = 5000;

/** Gives every task its dates. A task may name one that is written after it. */
export function scheduleTasks(
  { tasks, dateFormat, hasInclusiveEnds, isExcluded }: GanttChart,
  today: Date,
): Task[] {
  const byId = new Map(tasks.map((task) => [task.id, task]));

  /** Works each date out once, and notices when it depends on itself. */
  function remembered(compute: (task: WrittenTask) => Date | undefined, what: string) {
    const known = new Map<WrittenTask, Date | 'pending'>();
    return (task: WrittenTask): Date => {
      const found = known.get(task);
      if (found === 'pending') throw task.statement.error('The task depends on itself');
      if (found) return found;
      known.set(task, 'pending');
      const date = compute(task);
      if (!date || Number.isNaN(date.getTime())) throw task.statement.error(`Expecting ${what}`);
      known.set(task, date);
      return date;
    };
  }

  const timesOf = (reference: string, dateOf: (task: WrittenTask) => Date) =>
    reference
      .split(/\s+/)
      .slice(1)
      .flatMap((id) => byId.get(id) ?? [])
      .map((task) => dateOf(task).getTime());

  const startOf = remembered((task) => {
    if (task.start?.startsWith('after ')) return new Date(Math.max(...timesOf(task.start, endOf)));
    const written = readDate(task.start ?? '', dateFormat);
    // If the part before a duration isn't a date, it is the task's id.
    if (written || task.id !== undefined || /^\d/.test(task.start ?? '')) return written;
    const previous = tasks[tasks.indexOf(task) - 1];
    if (previous) return endOf(previous);
    const start = new Date(today);
    calendarUnits.day.floor(start);
    return start;
  }, 'a start date');

  const endOf: (task: WrittenTask) => Date = remembered((task) => {
    if (task.end.startsWith('until ')) return new Date(Math.min(...timesOf(task.end, startOf)));
    const written = readDate(task.end, dateFormat);
    if (written) return hasInclusiveEnds ? later(written, 'day', 1) : written;
    const [, amount, unit = ''] = /^(\d+(?:\.\d+)?)\s*(ms|[smhdwMy])$/.exec(task.end) ?? [];
    const duration = DURATIONS[unit];
    if (!duration) return undefined;
    const start = startOf(task);
    let end = later(start, duration[0], duration[1] * Number(amount));
    for (
      let day = start, days = 0;
      isExcluded && day < end && days < MOST_SKIPPED_DAYS;
      day = later(day, 'day', 1), days++
    )
      if (isExcluded(day)) end = later(end, 'day', 1);
    return end;
  }, 'an end date or a duration');

  for (const task of tasks)
    if (task.id === undefined && task.start !== undefined) getOrAdd(byId, task.start, () => task);
  return tasks.map((task) => ({
    name: task.name,
    section: task.section,
    tags: task.tags,
    start: startOf(task),
    end: endOf(task),
  }));
}
