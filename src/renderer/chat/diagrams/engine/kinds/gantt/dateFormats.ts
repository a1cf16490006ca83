import { DAY_MS } from '../../../../../../foundation/timing/durations.ts';

const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);
export const WEEKDAYS = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ');

const TOKEN = /YYYY|YY|MMMM?|MM?|Do|DD?|HH?|hh?|mm?|ss?|S+|[QAaXxZ]|./g;
const DIGITS: Record<string, string> = {
  YYYY: '\\d{4}',
  MMM: '[a-z]+',
  MMMM: '[a-z]+',
  Do: '\\d+[a-z]{2}',
  A: '[ap]m',
  a: '[ap]m',
  X: '-?[\\d.]+',
  x: '-?\\d+',
};

/** Reads a date by a `dateFormat` such as `YYYY-MM-DD HH:mm`, in local time. The standard form always works. */
export const readDate = (text: string, format: string): Date | undefined =>
  dateIn(text, format) ?? dateIn(text, 'YYYY-MM-DD') ?? dateIn(text.replace('T', ' '), 'YYYY-MM-DD HH:mm');

function dateIn(text: string, format: string): Date | undefined {
  const fields = new Map<string, string>();
  let rest = text;
  for (const token of format.match(TOKEN) ?? []) {
    if (token === 'Z') return validDate(Date.parse(text));
    const isField = /[YMDHhmsSQAaXx]/.test(token);
    const value = isField
      ? new RegExp(`^${DIGITS[token] ?? `\\d{1,${Math.max(2, token.length)}}`}`, 'i').exec(rest)?.[0]
      : token;
    if (value === undefined || !rest.startsWith(value)) return undefined;
    if (isField) fields.set(token.charAt(0), value);
    rest = rest.slice(value.length);
  }
  if (rest !== '' || fields.size === 0) return undefined;
  if (fields.has('X') || fields.has('x'))
    return validDate(Number(fields.get('x') ?? 1000 * Number(fields.get('X'))));

  const number = (key: string, otherwise = 0) =>
    fields.has(key) ? Number.parseInt(fields.get(key) ?? '', 10) : otherwise;
  const year = number('Y', 2000);
  const named = MONTHS.findIndex((name) =>
    name.toLowerCase().startsWith(fields.get('M')?.toLowerCase() ?? '?'),
  );
  const month = named >= 0 ? named : number('M', 3 * number('Q', 1) - 2) - 1;
  const isAfternoon = /^p/i.test(fields.get('A') ?? fields.get('a') ?? '');
  const hour = fields.has('h') ? (number('h') % 12) + (isAfternoon ? 12 : 0) : number('H');
  const date = new Date(
    year < 100 ? 2000 + year : year,
    month,
    number('D', 1),
    hour,
    number('m'),
    number('s'),
    number('S'),
  );
  return date.getMonth() === month ? date : undefined;
}

const validDate = (ms: number) => [new Date(ms)].find((date) => !Number.isNaN(date.getTime()));

/** `format` is an `axisFormat` such as `%d %b`. */
export function formatDate(date: Date, format: string): string {
  const month = MONTHS[date.getMonth()] ?? '';
  const weekday = WEEKDAYS[date.getDay()] ?? '';
  const dayOfYear = Math.floor((date.getTime() - new Date(date.getFullYear(), 0, 1).getTime()) / DAY_MS);
  const week = (firstDay: number) => Math.floor((dayOfYear + 7 - ((date.getDay() + 7 - firstDay) % 7)) / 7);
  const numbers: Record<string, number> = {
    y: date.getFullYear() % 100,
    m: date.getMonth() + 1,
    d: date.getDate(),
    H: date.getHours(),
    I: date.getHours() % 12 || 12,
    M: date.getMinutes(),
    S: date.getSeconds(),
    U: week(0),
    W: week(1),
  };
  const texts: Record<string, string | number> = {
    Y: date.getFullYear(),
    e: date.getDate(),
    j: dayOfYear + 1,
    w: date.getDay(),
    q: Math.floor(date.getMonth() / 3) + 1,
    B: month,
    b: month.slice(0, 3),
    A: weekday,
    a: weekday.slice(0, 3),
    p: date.getHours() < 12 ? 'AM' : 'PM',
    L: String(date.getMilliseconds()).padStart(3, '0'),
    s: date.getTime() / 1000,
    Q: date.getTime(),
    '%': '%',
  };
  return format.replace(/%(-?)(.)/g, (whole, unpadded: string, letter: string) =>
    String(texts[letter] ?? numbers[letter]?.toString().padStart(unpadded ? 0 : 2, '0') ?? whole),
  );
}
