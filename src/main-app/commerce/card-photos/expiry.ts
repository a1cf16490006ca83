import type { CardExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import { EXPIRY_LABEL, labelMatchesOf, OTHER_DATE_LABEL } from './labels.ts';
import {
  isContactLine,
  normalizeDigits,
  type PhotoLines,
  type TextLine,
  type UsedLines,
} from './recognisedText.ts';

const MONTH_AND_YEAR = /(?<![\d/])(0?[1-9]|1[0-2]) ?\/ ?(20\d\d|\d\d)(?![\d/])/g;
/** An amount. A date beside one is that of a purchase, not a card's expiry. */
const AMOUNT = /[$€£¥]\s?\d|\d\s?[$€£]/;

/** Years stay as printed, with two digits or four. */
export const datesIn = (text: string): CardExpiry[] =>
  [...normalizeDigits(text).matchAll(MONTH_AND_YEAR)].map(([, month, year]) => ({
    month: Number(month),
    year: Number(year),
  }));

const monthCount = ({ month, year }: CardExpiry) => (year % 100) * 12 + month;

export const isSameMonth = (a: CardExpiry, b: CardExpiry): boolean => monthCount(a) === monthCount(b);

/** Any other date on a card lies before its expiry. */
const latestOf = (dates: readonly CardExpiry[]) => dates.toSorted((a, b) => monthCount(b) - monthCount(a))[0];

export function cardExpiryOf(photos: readonly PhotoLines[], usedLines: UsedLines): CardExpiry | undefined {
  const otherDateValues = new Set(labelMatchesOf(photos, OTHER_DATE_LABEL).map(({ line }) => line));
  const isSkipped = (line: TextLine) => AMOUNT.test(line.text) || isContactLine(line);
  const datesOf = (line: TextLine) =>
    isSkipped(line) || otherDateValues.has(line) || OTHER_DATE_LABEL.test(line.text)
      ? []
      : datesIn(line.text);

  // Once a date stands beside the number, those on photos without the number may be another card's.
  const withNumber = photos.filter((lines) => lines.some((line) => usedLines.has(line)));
  const hasOwnDate = withNumber.flat().some((line) => datesOf(line).length > 0);
  const contested = new Set(hasOwnDate ? photos.filter((lines) => !withNumber.includes(lines)).flat() : []);

  const labelled = labelMatchesOf(photos, EXPIRY_LABEL)
    .filter(({ line }) => !isSkipped(line) && !contested.has(line))
    .flatMap(({ value }) => datesIn(value.split(OTHER_DATE_LABEL)[0] ?? ''));
  if (labelled.length > 0) return latestOf(labelled);

  const dates = photos.flat().flatMap(datesOf);
  const latest = latestOf(dates);
  const isContested = [...contested].some((line) => datesOf(line).length > 0);
  return !isContested || (latest && dates.every((date) => isSameMonth(date, latest))) ? latest : undefined;
}
