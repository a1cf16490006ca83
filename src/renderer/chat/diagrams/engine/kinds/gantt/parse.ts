import { isKeyOf } from '../../../../../../foundation/validate/records.ts';
import { settingsOf } from '../../source/settings.ts';
import { readStatements, type Statement } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { calendarUnits } from './calendarUnits.ts';
import { readDate, WEEKDAYS } from './dateFormats.ts';
import type { Interval } from './timeAxis.ts';

export interface WrittenTask {
  name: string;
  section: string;
  tags: string[];
  id: string | undefined;
  /** A date, or `after` and ids. Without one, the task follows the one before it. */
  start: string | undefined;
  /** A date, a duration, or `until` and ids. */
  end: string;
  statement: Statement;
}

export interface GanttChart {
  title: string | undefined;
  tasks: WrittenTask[];
  dateFormat: string;
  axisFormat: string | undefined;
  interval: Interval | undefined;
  firstWeekday: number;
  hasInclusiveEnds: boolean;
  isCompact: boolean;
  showsToday: boolean;
  isExcluded: ((day: Date) => boolean) | undefined;
}

const SETTING =
  /^(section|dateFormat|axisFormat|tickInterval|excludes|includes|todayMarker|weekday|weekend|inclusiveEndDates|topAxis|click)(?:\s+(.*)|$)/;
const TAG = /^(?:done|active|crit|milestone|vert)$/;

export function parseGanttChart(source: DiagramSource): GanttChart {
  const { header, body, title } = readStatements(source, { hasTitle: true });
  const settings = new Map<string, string>();
  const tasks: WrittenTask[] = [];
  for (const statement of body) {
    const [, key, value = ''] = SETTING.exec(statement.text) ?? [];
    const [, name, data = ''] = /^([^:]+):(.+)/.exec(statement.text) ?? [];
    if (key)
      settings.set(
        key,
        key === 'excludes' || key === 'includes' ? `${settings.get(key) ?? ''},${value}` : value,
      );
    else if (name) {
      const { tags = [], rest = [] } = Object.groupBy(
        data.split(',').map((item) => item.trim()),
        (item) => (TAG.test(item) ? 'tags' : 'rest'),
      );
      const [end = '', start, id] = rest.reverse();
      tasks.push({
        name: name.trim(),
        section: settings.get('section') ?? '',
        tags,
        id,
        start,
        end,
        statement,
      });
    } else throw statement.error();
  }
  if (tasks.length === 0) throw header.error('Expecting a task');

  const dateFormat = settings.get('dateFormat') ?? 'YYYY-MM-DD';
  return {
    title,
    tasks,
    dateFormat,
    axisFormat: settings.get('axisFormat'),
    interval: readInterval(settings.get('tickInterval') ?? ''),
    firstWeekday: Math.max(0, weekdayOf(settings.get('weekday') ?? 'monday')),
    hasInclusiveEnds: settings.has('inclusiveEndDates'),
    isCompact: settingsOf(source, 'gantt').displayMode === 'compact',
    showsToday: settings.get('todayMarker') !== 'off',
    isExcluded: settings.has('excludes') ? exclusionsOf(settings, dateFormat) : undefined,
  };
}

const weekdayOf = (name: string) =>
  WEEKDAYS.findIndex((weekday) => weekday.toLowerCase() === name.toLowerCase());

function readInterval(text: string): Interval | undefined {
  const [, count, unit] = /^([1-9]\d{0,3})\s*([a-z]+?)s?$/.exec(text) ?? [];
  if (unit === 'week') return ['day', 7 * Number(count)];
  return isKeyOf(calendarUnits, unit) ? [unit, Number(count)] : undefined;
}

function exclusionsOf(settings: ReadonlyMap<string, string>, dateFormat: string) {
  const weekend = settings.get('weekend') === 'friday' ? [5, 6] : [6, 0];
  const daysOf = (key: string) =>
    new Set(
      (settings.get(key) ?? '')
        .split(/[\s,]+/)
        .flatMap<string | number>((word) =>
          word === 'weekends' ? weekend : (readDate(word, dateFormat)?.toDateString() ?? weekdayOf(word)),
        ),
    );
  const [excluded, included] = [daysOf('excludes'), daysOf('includes')];
  return (day: Date) =>
    !included.has(day.toDateString()) && (excluded.has(day.getDay()) || excluded.has(day.toDateString()));
}
