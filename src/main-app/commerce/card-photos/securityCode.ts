import { brandOf, isSecurityCodeFor } from '../../../foundation/model/payments/paymentCard.ts';
import { EXPIRY_LABEL, labelMatchesOf, OTHER_DATE_LABEL, SECURITY_CODE_LABEL } from './labels.ts';
import { showsLastFour } from './otherCards.ts';
import {
  isContactLine,
  normalizeDigits,
  type PhotoLines,
  type TextLine,
  type UsedLines,
} from './recognisedText.ts';

export interface CodeSearch {
  photos: readonly PhotoLines[];
  number: string;
  usedLines: UsedLines;
  /** Indexes of the photos to pass over. */
  otherCards: ReadonlySet<number>;
}

const CODE_ALONE = /^\d{3,4}$/;
/** A year, or a month and year whose slash was lost. */
const DATE_TOKEN = /^(?:(?:19|20)\d\d|(?:0?[1-9]|1[0-2])\d\d)$/;

const digitsOf = ({ text }: TextLine) => normalizeDigits(text).trim();

/** A wrong code gets a payment declined, so candidates that disagree give none. */
const chooseCode = (codes: readonly string[]) => (new Set(codes).size === 1 ? codes[0] : undefined);

export function cardSecurityCodeOf({
  number,
  usedLines,
  otherCards,
  ...search
}: CodeSearch): string | undefined {
  const photos = search.photos.map((lines, index) => (otherCards.has(index) ? [] : lines));
  const isAmex = brandOf(number)?.brand === 'amex';
  const isValid = (code: string) => isSecurityCodeFor(number, code);

  const values = labelledValuesOf(photos, number.slice(-4));
  const labelledLines = new Set(values.map(({ line }) => line));
  const labelled = values.flatMap(({ codes, photo, underLabel }) =>
    codes.filter(isValid).map((code) => ({ code, photo, underLabel })),
  );
  const facts = photos.map((lines) => readPhoto(lines, { number, usedLines, labelledLines, isAmex }));
  const trailing = facts.flatMap((photo) => photo.trailing).filter(isValid);
  if (labelled.length === 0)
    return chooseCode(trailing.length > 0 ? trailing : facts.flatMap(({ bare }) => bare).filter(isValid));

  // A label settles the matter on its own photo, unless it may have been paired with the wrong line or card.
  const hasUntiedLabel = labelled.some(({ photo }) => !facts[photo]?.isTiedToCard);
  const rivals = facts.filter(
    ({ isPlain, showsNumber }, index) =>
      isAmex ||
      isPlain ||
      labelled.some(({ photo, underLabel }) => photo === index && underLabel) ||
      (showsNumber && hasUntiedLabel),
  );
  return chooseCode([
    ...labelled.map(({ code }) => code),
    ...trailing,
    ...rivals.flatMap(({ bare }) => bare).filter(isValid),
  ]);
}

function labelledValuesOf(photos: readonly PhotoLines[], lastFour: string) {
  const codeLine = new RegExp(`^(?:${lastFour}\\s+)?\\d{3,4}[.,;:]?$`);
  return labelMatchesOf(photos, SECURITY_CODE_LABEL)
    .filter(
      ({ line, value, underLabel }) => !isContactLine(line) && (!underLabel || codeLine.test(value.trim())),
    )
    .map((match) => {
      const tokens = match.value.match(/(?<![\d/])\d{3,4}(?![\d/])/g) ?? [];
      // The signature strip repeats the number's end before the code.
      return { ...match, codes: tokens.length > 1 && tokens[0] === lastFour ? tokens.slice(1) : [...tokens] };
    });
}

function readPhoto(
  photo: PhotoLines,
  card: { number: string; usedLines: UsedLines; labelledLines: ReadonlySet<TextLine>; isAmex: boolean },
) {
  const { number, usedLines, labelledLines, isAmex } = card;
  const lastFour = number.slice(-4);
  const lines = photo.filter((line) => !isContactLine(line));
  const showsNumber = photo.some((line) => usedLines.has(line));
  const afterNumber = new RegExp(`${number.split('').join('[ -]?')}[ -]?\\s+(\\d{3,4})$`);
  const afterLastFour = new RegExp(`^${lastFour}\\s+(\\d{3,4})$`);
  const takesBareCodes = showsNumber || !isAmex || lines.every((line) => CODE_ALONE.test(digitsOf(line)));
  const isDate = (line: TextLine, index: number) =>
    DATE_TOKEN.test(digitsOf(line)) &&
    lines
      .slice(Math.max(0, index - 2), index)
      .some(({ text }) => EXPIRY_LABEL.test(text) || OTHER_DATE_LABEL.test(text));
  const isBareCode = (line: TextLine, index: number) =>
    CODE_ALONE.test(digitsOf(line)) &&
    !usedLines.has(line) &&
    !labelledLines.has(line) &&
    !isDate(line, index);
  return {
    showsNumber,
    isTiedToCard: showsNumber || lines.some(({ text }) => showsLastFour(text, lastFour)),
    isPlain: !showsNumber && !lines.some((line) => labelledLines.has(line)),
    trailing: lines.flatMap((line) => {
      const text = digitsOf(line);
      return ((usedLines.has(line) && afterNumber.exec(text)) || afterLastFour.exec(text))?.[1] ?? [];
    }),
    bare: takesBareCodes ? lines.filter(isBareCode).map(digitsOf) : [],
  };
}
