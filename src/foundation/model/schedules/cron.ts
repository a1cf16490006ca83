/** A five-field cron expression. Sunday is weekday 0. */
export interface CronFields {
  minute: ReadonlySet<number>;
  hour: ReadonlySet<number>;
  dayOfMonth: ReadonlySet<number>;
  month: ReadonlySet<number>;
  dayOfWeek: ReadonlySet<number>;
  isDayOfMonthRestricted: boolean;
  isDayOfWeekRestricted: boolean;
  timeZone?: string;
}

const BOUNDS = {
  minute: [0, 59],
  hour: [0, 23],
  dayOfMonth: [1, 31],
  month: [1, 12],
  dayOfWeek: [0, 7],
} as const;
export type CronField = keyof typeof BOUNDS;
const FIELDS = ['minute', 'hour', 'dayOfMonth', 'month', 'dayOfWeek'] as const;

export type CronFault =
  | { kind: 'field-count'; count: number }
  | { kind: 'field'; field: CronField; given: string; least: number; most: number };

// `Number` alone would take an empty text for 0, and so "-5" for 0 to 5.
const numberOf = (digits = '') => (/^\d+$/.test(digits) ? Number(digits) : Number.NaN);

function valuesOf(field: string, [least, most]: readonly [number, number]): Set<number> | null {
  const values = new Set<number>();
  for (const item of field.split(',')) {
    const [base = '', stepText, ...beyond] = item.split('/');
    const step = stepText === undefined ? 1 : numberOf(stepText);
    const [from, to, ...further] = base.split('-');
    const isAll = base === '*' || (base === '' && stepText !== undefined);
    const start = isAll ? least : numberOf(from);
    const openEnd = isAll || stepText !== undefined ? most : start;
    const end = to === undefined ? openEnd : numberOf(to);
    const isSound = step > 0 && start >= least && end <= most && start <= end;
    if (!isSound || beyond.length + further.length > 0) return null;
    for (let value = start; value <= end; value += step) values.add(value);
  }
  return values;
}

export function parseCronSchedule(expression: string): CronFields | CronFault {
  const pieces = expression.split(' ');
  if (pieces.length !== FIELDS.length) return { kind: 'field-count', count: pieces.length };
  const none = new Set<number>();
  const sets = { minute: none, hour: none, dayOfMonth: none, month: none, dayOfWeek: none };
  for (const [at, field] of FIELDS.entries()) {
    const given = pieces[at] ?? '';
    const [least, most] = BOUNDS[field];
    const values = valuesOf(given, [least, most]);
    if (!values) return { kind: 'field', field, given, least, most };
    sets[field] = values;
  }
  if (sets.dayOfWeek.delete(7)) sets.dayOfWeek.add(0);
  return { ...sets, isDayOfMonthRestricted: pieces[2] !== '*', isDayOfWeekRestricted: pieces[4] !== '*' };
}

export const rising = (values: ReadonlySet<number>): number[] => [...values].sort((a, b) => a - b);

/** Minutes since midnight, rising. */
export const runTimesOf = ({ hour, minute }: CronFields): number[] =>
  rising(hour).flatMap((h) => rising(minute).map((m) => h * 60 + m));

/** `day` is read in UTC. It must match both day fields, or there would be no "first Monday". */
export const runsOn = (fields: CronFields, day: Date): boolean =>
  fields.month.has(day.getUTCMonth() + 1) &&
  fields.dayOfMonth.has(day.getUTCDate()) &&
  fields.dayOfWeek.has(day.getUTCDay());
