import { plainFigures } from './plainFigures.ts';

const PARTS = ['year', 'month', 'day'];
/** Many people write a year with two figures, be it of a birth or of the next holiday. */
const FIRST_SHORT_YEAR = 1940;

const orderIn = (language: string): string[] =>
  new Intl.DateTimeFormat(language, { calendar: 'gregory' })
    .formatToParts()
    .map(({ type }) => type)
    .filter((type) => PARTS.includes(type));

const wholeYear = (year: string): number =>
  year.length === 2
    ? FIRST_SHORT_YEAR + ((Number(year) + 100 - (FIRST_SHORT_YEAR % 100)) % 100)
    : Number(year);

/** Whether the text is a date in figures, such as "1.12.1990", even if there is no such day. */
export const isTypedDate = (typed: string): boolean =>
  /^\d{1,4}(?:[./-]\d{1,4}){2}$/.test(plainFigures(typed));

/**
 * A date in figures, as people write it in a language: "1990-12-01" for a German's "1.12.1990". Null for a day that only
 * its month lacks, as in "31.2.1990", and undefined for anything else.
 */
export function typedDateOf(typed: string, language: string): string | null | undefined {
  if (!isTypedDate(typed)) return undefined;
  const numbers = plainFigures(typed).split(/\D/);
  const order = numbers[0]!.length > 2 ? PARTS : orderIn(language);
  const [year = '', month = '', day = ''] = PARTS.map((part) => numbers[order.indexOf(part)]);
  const date = [String(wholeYear(year)).padStart(4, '0'), month.padStart(2, '0'), day.padStart(2, '0')].join(
    '-',
  );
  const atMs = Date.parse(`${date}T00:00Z`);
  if (Number.isNaN(atMs)) return undefined;
  return new Date(atMs).toISOString().startsWith(date) ? date : null;
}
