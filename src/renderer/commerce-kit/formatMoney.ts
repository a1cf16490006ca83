import type { Money } from '../client/credits/prepaid.ts';

type RoundingMode = NonNullable<Intl.NumberFormatOptions['roundingMode']>;

export interface MoneyFormat {
  trailingZeroDisplay?: 'auto' | 'stripIfInteger';
  /** Leaves the fraction out, rounded this way. */
  wholeUnits?: RoundingMode;
  /** How the last digit of the fraction is rounded. */
  minorUnits?: RoundingMode;
}

type CurrencyDisplay = 'symbol' | 'narrowSymbol';
const displays = new Map<string, CurrencyDisplay>();

/** Signs in a right-to-left script would otherwise take the digits beside them along. */
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;
/** Amounts that are written from the right begin with it. There, a sign such as "US$" would fall apart. */
const RIGHT_TO_LEFT_MARK = '\u200f';
const isolated = (text: string) => `\u2068${text}\u2069`;

export function formatMoneyAmount(money: Money, locale: string, format: MoneyFormat = {}): string {
  const { trailingZeroDisplay = 'auto', wholeUnits, minorUnits } = format;
  const options: Intl.NumberFormatOptions = {
    style: 'currency',
    currency: money.currencyCode,
    ...(wholeUnits
      ? { maximumFractionDigits: 0, roundingMode: wholeUnits }
      : { trailingZeroDisplay, ...(minorUnits && { roundingMode: minorUnits }) }),
  };
  const standard = new Intl.NumberFormat(locale, options);
  const display = displayFor(standard, locale, money.currencyCode);
  const chosen =
    display === 'symbol' ? standard : new Intl.NumberFormat(locale, { ...options, currencyDisplay: display });
  const parts = chosen.formatToParts(money.unitMicros / 1_000_000);
  const isFromRight = parts.some(({ value }) => value.includes(RIGHT_TO_LEFT_MARK));
  return parts
    .map(({ type, value }) =>
      type === 'currency' && (isFromRight || RIGHT_TO_LEFT.test(value)) ? isolated(value) : value,
    )
    .join('');
}

/** "R" for a rand, where the standard sign is the bare "ZAR"; but never "$" for one of the many other dollars. */
function displayFor(standard: Intl.NumberFormat, locale: string, currencyCode: string): CurrencyDisplay {
  const key = `${standard.resolvedOptions().locale} ${currencyCode}`;
  const known = displays.get(key);
  if (known) return known;
  const narrow = new Intl.NumberFormat(locale, {
    style: 'currency',
    currency: currencyCode,
    currencyDisplay: 'narrowSymbol',
  });
  const [usual, short] = [signOf(standard), signOf(narrow)];
  const letters = short.replaceAll(/[\s.$£¥€]/g, '').toUpperCase();
  const isClear =
    short !== usual &&
    /^[\p{L}\p{Sc}.]+$/u.test(short) &&
    letters !== '' &&
    currencyCode.includes(letters) &&
    (usual === currencyCode || usual.endsWith(short));
  const display = isClear ? 'narrowSymbol' : 'symbol';
  displays.set(key, display);
  return display;
}

const signOf = (format: Intl.NumberFormat): string =>
  format.formatToParts(0).find(({ type }) => type === 'currency')?.value ?? '';
