import { expect, test } from 'vitest';
import { formatMoneyText } from './moneyText.ts';

test.each([
  ['JPY', 'en', '¥1,234,500'],
  ['KWD', 'en', 'KWD 1,234.500'],
  // They have minor units, although nobody writes them.
  ['HUF', 'en', 'Ft 12,345'],
  ['IDR', 'id', 'Rp 12.345'],
  // A sign that several currencies share stands for the reader's own.
  ['MXN', 'en', 'MX$12,345'],
  ['MXN', 'es-MX', '$12,345'],
  ['CNY', 'en', 'CN¥12,345'],
  ['USD', 'de', '12.345 $'],
  // To this reader none of the dollars is simply "$".
  ['USD', 'fr', '12 345 $US'],
  ['GBP', 'ar', '\u200f12,345 \u2066UK£\u2069'],
  ['points', 'en', '12,345 points'],
])('1234500 minor units of %s in %s are written %s', (currency, locale, expected) => {
  const text = formatMoneyText({ minor: 1_234_500, currency }, locale, { trailingZeros: 'stripIfInteger' });
  expect(text.replace(/\s/g, ' ')).toBe(expected);
});
