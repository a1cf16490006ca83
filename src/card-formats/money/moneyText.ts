import { type CommerceMoney, minorDigitsOf, type TravelMoney } from './money.ts';

export interface MoneyTextOptions {
  /** How an amount with more digits than its currency has is rounded. */
  minorUnits?: Intl.NumberFormatOptions['roundingMode'];
  trailingZeros?: Intl.NumberFormatOptions['trailingZeroDisplay'];
}

export function formatMoneyText(
  money: CommerceMoney | TravelMoney,
  locale: string,
  { minorUnits, trailingZeros }: MoneyTextOptions = {},
): string {
  const { currency } = money;
  const isCurrency = /^[a-z]{3}$/i.test(currency);
  const amount =
    'amount' in money ? money.amount : money.minor / 10 ** (isCurrency ? minorDigitsOf(currency) : 2);
  const options = { roundingMode: minorUnits, trailingZeroDisplay: trailingZeros };
  if (isCurrency)
    return amount.toLocaleString(locale, {
      ...options,
      style: 'currency',
      currency,
      currencyDisplay: 'narrowSymbol',
    });
  const number = amount.toLocaleString(locale, {
    ...options,
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  });
  return currency === '' ? number : `${number} ${currency}`;
}
