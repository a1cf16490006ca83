import { expect, test } from 'vitest';
import { currencyMarkOf } from './amounts/issueText.ts';
import { formatMoneyAmount, type MoneyFormat } from './formatMoney.ts';
import {
  canonicalTextOfMoney,
  moneyFromCanonicalText,
  moneyFromMinorUnits,
  moneyFromUnits,
  moneyToMinorUnits,
} from './money.ts';

test.each([
  ['12.5', 'USD', 12_500_000, '12.50'],
  ['0.07', 'USD', 70_000, '0.07'],
  ['25', 'USD', 25_000_000, '25'],
  ['1.29', 'USD', 1_290_000, '1.29'],
  ['.5', 'USD', 500_000, '0.50'],
  ['1500', 'JPY', 1_500_000_000, '1500'],
  ['1.234', 'KWD', 1_234_000, '1.234'],
])('“%s” %s is %i millionths', (typed, currency, unitMicros, canonical) => {
  const money = moneyFromCanonicalText(typed, currency)!;
  expect(money).toEqual({ currencyCode: currency, unitMicros });
  expect(canonicalTextOfMoney(money)).toBe(canonical);
  expect(moneyFromMinorUnits(moneyToMinorUnits(money), currency)).toEqual(money);
});

test.each(['', '.', '1.234', '1,5', '-5', '1e3', '99999999999'])(
  '“%s” isn’t a valid amount of dollars',
  (text) => expect(moneyFromCanonicalText(text, 'USD')).toBeUndefined(),
);

test.each<[number, string, string, MoneyFormat, string]>([
  [10, 'USD', 'en-US', {}, '$10.00'],
  [10, 'USD', 'en-US', { trailingZeroDisplay: 'stripIfInteger' }, '$10'],
  [10.5, 'USD', 'en-US', { trailingZeroDisplay: 'stripIfInteger' }, '$10.50'],
  [10.01, 'USD', 'en-US', { wholeUnits: 'ceil' }, '$11'],
  [1234.5, 'USD', 'de', {}, '1.234,50\u00a0$'],
  // The narrow sign could mean another currency.
  [5, 'CAD', 'en-US', {}, 'CA$5.00'],
  [5, 'ZAR', 'en-US', {}, 'R\u00a05.00'],
  [5, 'SEK', 'en-US', {}, 'SEK\u00a05.00'],
  [25, 'USD', 'ar', { trailingZeroDisplay: 'stripIfInteger' }, '\u200f25\u00a0\u2068US$\u2069'],
])('%d %s in %s is written $4', (units, currency, locale, format, text) =>
  expect(formatMoneyAmount(moneyFromUnits(units, currency), locale, format)).toBe(text),
);

test.each([
  ['en-US', '$', true],
  ['de', '$', false],
  ['ar', '\u2068US$\u2069', false],
])('in %s, a field for dollars has “%s” beside it', (locale, sign, isLeading) =>
  expect(currencyMarkOf(locale, 'USD')).toEqual({ sign, isLeading }),
);
