import { type CommerceMoney, minorDigitsOf, type TravelMoney } from './money.ts';

export interface MoneyTextOptions {
  /** How an amount with more digits than its currency has is rounded. */
  minorUnits?: Intl.NumberFormatOptions['roundingMode'];
  trailingZeros?: Intl.NumberFormatOptions['trailingZeroDisplay'];
}

type SignWidth = 'symbol' | 'narrowSymbol';

const signOf = (currency: string, locale: string, currencyDisplay: SignWidth) =>
  new Intl.NumberFormat(locale, { style: 'currency', currency, currencyDisplay })
    .formatToParts(0)
    .find(({ type }) => type === 'currency')?.value;

const signWidths = new Map<string, SignWidth>();

/** The short sign, unless other currencies have it too: pesos as "$" would be read as dollars. */
function signWidthOf(currency: string, locale: string): SignWidth {
  const key = `${locale} ${currency}`;
  const known = signWidths.get(key);
  if (known) return known;
  const narrow = signOf(currency, locale, 'narrowSymbol');
  const isShared =
    narrow !== signOf(currency, locale, 'symbol') &&
    Intl.supportedValuesOf('currency').some(
      (other) => other !== currency.toUpperCase() && signOf(other, locale, 'narrowSymbol') === narrow,
    );
  const width = isShared ? 'symbol' : 'narrowSymbol';
  signWidths.set(key, width);
  return width;
}

/** Written from the right, a sign such as "UK£" would fall apart: its letters run the other way. */
const withWholeSign = (text: string) =>
  text.includes('\u200f') ? text.replace(/\p{Script=Latin}+\p{Sc}/u, '\u2066$&\u2069') : text;

export function formatMoneyText(
  money: CommerceMoney | TravelMoney,
  locale: string,
  { minorUnits, trailingZeros }: MoneyTextOptions = {},
): string {
  const { currency } = money;
  const isCurrency = /^[a-z]{3}$/i.test(currency);
  const amount = 'amount' in money ? money.amount : money.minor / 10 ** minorDigitsOf(currency);
  const options = { roundingMode: minorUnits, trailingZeroDisplay: trailingZeros };
  if (isCurrency)
    return withWholeSign(
      amount.toLocaleString(locale, {
        ...options,
        style: 'currency',
        currency,
        currencyDisplay: signWidthOf(currency, locale),
      }),
    );
  const number = amount.toLocaleString(locale, {
    ...options,
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  });
  return currency === '' ? number : `${number} ${currency}`;
}
