import { expect, test } from 'vitest';
import { jsonObjectText } from './jsonObjectText.ts';

const ofBytes = (count: number, filler = 'a') => JSON.stringify({ a: filler.repeat(count - 8) });

test.each(['{"a": 1}', ' ', '', ofBytes(65_536)])('takes %o as it is', (text) => {
  expect(jsonObjectText.check(text, [])).toEqual({ ok: true, value: text });
});

test.each([
  [7, 'number'],
  ['{', 'malformed JSON'],
  ['[]', 'JSON array'],
  ['null', 'JSON null'],
  [ofBytes(65_537), 'string over 65536 bytes'],
  // Two bytes for each letter.
  [ofBytes(40_000, 'é'), 'string over 65536 bytes'],
])('refuses %o as %s', (value, received) => {
  expect(jsonObjectText.check(value, ['env'])).toEqual({
    ok: false,
    path: ['env'],
    expected: 'JSON object string',
    received,
  });
});
