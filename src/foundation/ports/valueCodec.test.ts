import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import type { Value } from './value.ts';
import { copyValue } from './crossingValue.ts';
import { decodeValue, encodeValue } from './valueCodec.ts';

const crossing: [string, Value][] = [
  ['nothing at all', undefined],
  ['null beside an item that is missing', [null, undefined, 0, '']],
  ['bytes', { picture: new Uint8Array([0, 255, 128]), none: new Uint8Array() }],
  ['numbers that JSON lacks', [Number.NaN, -Infinity, -0, 1e-7]],
  ['names that look like the marks', { $bytes: 'AA==', $$: 1, $nothing: { $number: '1' } }],
  ['a member named like the prototype', JSON.parse('{"__proto__":{"$a":1}}')],
  ['records of another script world', runInNewContext('({ list: [1, { a: null }] })')],
];

test.each(crossing)('unchanged when encoded or copied: %s', (_, value) => {
  expect(decodeValue(encodeValue(value))).toStrictEqual(copyValue(value));
  expect(copyValue(value)).toEqual(value);
});

test('a member that is undefined is dropped, and null is kept', () => {
  const sent = { absent: undefined, empty: null };
  for (const received of [decodeValue(encodeValue(sent)), copyValue(sent)])
    expect(Object.entries(received as object)).toEqual([['empty', null]]);
});

const loop: Record<string, unknown> = {};
loop.again = [loop];
const refused: [string, unknown, RegExp][] = [
  ['an instance', { turns: [{ at: new Date() }] }, /value\.turns\.0\.at .* a Date/],
  ['a function', { toJSON: () => 'x' }, /value\.toJSON .* a function/],
  ['a port', new MessageChannel().port1, /a MessagePort/],
  ['a loop', loop, /holds itself/],
];

test.each(refused)('%s is refused, and the error says where it is', (_, value, reason) => {
  for (const send of [encodeValue, copyValue]) expect(() => send(value as Value)).toThrow(reason);
});

test.each(['{"$later":1}', '{"a":1,"$bytes":""}', '{"$bytes":7}', 'x'])(
  'the foreign text %s is refused',
  (text) => expect(() => decodeValue(text)).toThrow(),
);
