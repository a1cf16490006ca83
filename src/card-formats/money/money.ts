import { lazy } from '../../foundation/lazy.ts';
import { type Checked, matching, record, wholeNumberIn } from '../checks/checks.ts';

export const currencyCode = matching(/^[A-Z]{3}$/);

/** On flight, hotel and car rental cards: whole minor units, such as cents. */
export const travelMoney = record({ minor: wholeNumberIn(0), currency: currencyCode });
export type TravelMoney = Checked<typeof travelMoney>;

/** On purchase and shopping cards: the decimal number that the merchant's page shows. */
export interface CommerceMoney {
  amount: number;
  currency: string;
}

export const isInCurrencyOf = (total: { currency: string }, money?: { currency: string }): boolean =>
  money === undefined || money.currency === total.currency;

/** The parts of a price that may stand beside its total. */
type PriceParts = { price: { total: TravelMoney } } & { [Part in 'base' | 'tax' | 'fees']?: TravelMoney };

export const pricePartRules = {
  base: ({ price, base }: PriceParts) => isInCurrencyOf(price.total, base),
  tax: ({ price, tax }: PriceParts) => isInCurrencyOf(price.total, tax),
  fees: ({ price, fees }: PriceParts) => isInCurrencyOf(price.total, fees),
};

/** Whether a price per night or day is the total divided up, give or take its rounding. */
export const isShareOf = (total: TravelMoney, share: TravelMoney | undefined, shares: number): boolean =>
  share === undefined ||
  (isInCurrencyOf(total, share) && Math.abs(share.minor * shares - total.minor) <= shares);

const isoCurrencies = lazy(() => new Set(Intl.supportedValuesOf('currency')));

export const isIsoCurrency = (code: string): boolean => isoCurrencies().has(code);

const CURRENCIES_BY_DIGITS = [
  [0, 'BIF CLP DJF GNF ISK JPY KMF KRW PYG RWF UGX UYI VND VUV XAF XOF XPF'.split(' ')],
  [3, 'BHD IQD JOD KWD LYD OMR TND'.split(' ')],
  [4, 'CLF UYW'.split(' ')],
] as const;

/**
 * By ISO 4217. `Intl` tells how many digits people write, which is fewer for forints, rupiahs and others, and differs
 * between browsers: counted by that, a price would be a hundred times too high.
 */
export const minorDigitsOf = (currency: string): number =>
  CURRENCIES_BY_DIGITS.find(([, currencies]) => currencies.includes(currency.toUpperCase()))?.[0] ?? 2;

export const travelMoneyOf = ({ amount, currency }: CommerceMoney): TravelMoney => ({
  minor: Math.round(amount * 10 ** minorDigitsOf(currency)),
  currency,
});
