// Amount fields show text in the user's own figures and separators. The canonical text behind it has plain digits, and
// "." before the fraction.

import { plainFigures } from '../../plainFigures.ts';
import { type LocaleNumberSymbols, localeNumberSymbols } from './localeNumbers.ts';

function digitOf(character: string): string | undefined {
  const figure = plainFigures(character);
  return /^[0-9]$/.test(figure) ? figure : undefined;
}

/** Arabic keyboards have a mark of their own before a fraction, whichever figures the language is shown in. */
export const isDecimalMark = (character: string, { decimal }: LocaleNumberSymbols): boolean =>
  character === decimal || character === '٫';

export const isSeparator = (character: string, { decimal, group }: LocaleNumberSymbols): boolean =>
  character !== '' && [decimal, group, '.', ',', '٫', '٬'].includes(character);

export const isAmountText = (text: string, symbols: LocaleNumberSymbols): boolean =>
  Array.from(text).every((character) => digitOf(character) !== undefined || isSeparator(character, symbols));

/** One point at most, and no zeros before the first figure. */
function collapse(text: string): string {
  const [whole = '', ...rest] = text.split('.');
  return whole.replace(/^0+(?=\d)/, '') + (rest.length > 0 ? `.${rest.join('')}` : '');
}

/** Reads a text as the field shows it. */
export const canonicalOf = (text: string, symbols: LocaleNumberSymbols): string =>
  collapse(
    Array.from(text)
      .map((character) => digitOf(character) ?? (isDecimalMark(character, symbols) ? '.' : ''))
      .join(''),
  );

export const canonicalOfForeign = (text: string, symbols: LocaleNumberSymbols): string =>
  collapse(foreignAmount(text, symbols));

/**
 * Reads a text from elsewhere, which may be written in another way than the user's: "9.50" is less than ten, even for a
 * user who writes points between thousands. Zeros stay, since the text may be a part of an amount.
 */
export function foreignAmount(text: string, symbols: LocaleNumberSymbols): string {
  const plain = Array.from(plainFigures(text))
    .map((character) => digitOf(character) ?? (isSeparator(character, symbols) ? character : ''))
    .join('');
  const last = plain.search(/\D\d*$/);
  if (last < 0) return plain;
  const mark = plain[last]!;
  const isOnlyKind = !/\D/.test(plain.replaceAll(mark, ''));
  const groups =
    plain.split(mark).length > 2 ||
    (isOnlyKind && !isDecimalMark(mark, symbols) && plain.length - last === 4 && /^[1-9]/.test(plain));
  const whole = plain.slice(0, last).replaceAll(/\D/g, '');
  const rest = plain.slice(last + 1);
  return groups ? whole + rest : `${whole}.${rest}`;
}

/** "5", "2,5", "1.234,5" and "1,00,000", but no "03.04.90". */
const NUMBER = /^(?:\d*(?:\D\d*)?|\d{1,3}(\D)(?:\d{2,3}\1)*\d{3}(?:(?!\1)\D\d*)?)$/;

/** Whoever writes 0 to 9 in Egypt also writes "." before a fraction. */
const symbolsOfPlainFigures = (locale: string) => localeNumberSymbols(`${locale}-u-nu-latn`);

/**
 * A number as people write or paste it, in plain figures. Texts of other programs have currency signs, and invisible
 * marks of direction. Undefined if the text is no number.
 */
export function plainNumberOf(text: string, locale: string): string | undefined {
  const symbols = symbolsOfPlainFigures(locale);
  const plain = plainFigures(text)
    .replaceAll(/[\s\p{Cf}'’]/gu, '')
    // Between figures, as in "5€20", the currency sign is the decimal mark and stays.
    .replaceAll(/(?<!\d)\p{Sc}|\p{Sc}(?!\d)/gu, '')
    .replace('−', '-');
  const [, sign = '', amount = '', exponent = ''] = /^([-+]?)(.*?)(e[-+]?\d+)?$/i.exec(plain) ?? [];
  if (!/\d/.test(amount) || !isAmountText(amount, symbols) || !NUMBER.test(amount)) return undefined;
  return sign + foreignAmount(amount, symbols) + exponent;
}

/** In a form that `plainNumberOf` reads. */
export const numberTextOf = (value: number, locale: string): string =>
  String(value).replace('.', symbolsOfPlainFigures(locale).decimal);

export function displayOf(canonical: string, symbols: LocaleNumberSymbols): string {
  const { decimal, digits } = symbols;
  const [whole = '', fraction] = canonical.split('.');
  const text = grouped(whole, symbols) + (fraction === undefined ? '' : decimal + fraction);
  const shown = digits && Array.from(digits);
  return shown ? text.replaceAll(/\d/g, (digit) => shown[(Number(digit) + 9) % 10]!) : text;
}

function grouped(whole: string, { group, grouping }: LocaleNumberSymbols): string {
  if (!grouping || whole.length < grouping.minDigits) return whole;
  const { primary, secondary } = grouping;
  const pieces = [whole.slice(-primary)];
  for (let end = whole.length - primary; end > 0; end -= secondary)
    pieces.unshift(whole.slice(Math.max(0, end - secondary), end));
  return pieces.join(group);
}
