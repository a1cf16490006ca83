import { expect, test } from 'vitest';
import {
  rpcArray,
  rpcLiteral,
  rpcNullable,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
  rpcUnion,
} from './rpcValidator.ts';

const withNumber = rpcObject({ a: rpcNumber() });
const withOptional = rpcObject({ a: rpcOptional(rpcString()) });
const ownPrototype: unknown = JSON.parse('{"__proto__": 1}');

test.each([
  ['members that no field names', withNumber, { a: 1, b: 2 }, { a: 1 }],
  ['an absent optional field', withOptional, { a: undefined }, {}],
  ['a member that the record only inherits', rpcObject({ toString: rpcOptional(rpcString()) }), {}, {}],
  ['a key named __proto__', rpcRecord(rpcNumber()), ownPrototype, ownPrototype],
  ['the first member of a union that fits', rpcUnion(withOptional, withNumber), { a: 1 }, { a: 1 }],
])('takes %s', (_case, validator, value, accepted) => {
  const result = validator.check(value, []);
  expect(result).toStrictEqual({ ok: true, value: accepted });
  expect(result.ok && Object.keys(result.value)).toEqual(Object.keys(accepted as object));
});

test.each([
  [withNumber, { a: 'x' }, ['a'], 'number', 'string'],
  [withNumber, [], [], 'object', 'array'],
  [withOptional, { a: null }, ['a'], 'string', 'null'],
  [rpcArray(rpcString()), ['x', 1], [1], 'string', 'number'],
  [
    rpcObject({ rows: rpcArray(withNumber) }),
    { rows: [{ a: 1 }, {}] },
    ['rows', 1, 'a'],
    'number',
    'undefined',
  ],
  [rpcNullable(withNumber), 1, [], 'object | null', 'number'],
  [rpcNullable(withNumber), { a: true }, ['a'], 'number', 'boolean'],
  [rpcUnion(rpcLiteral('a'), rpcLiteral('b')), 'c', [], '"a" | "b"', 'string'],
  [rpcUnion(rpcString(), rpcString()), null, [], 'string', 'null'],
  [rpcRecord(rpcNumber()), { a: 1, b: 'x' }, [], 'record of number', 'string'],
  [rpcNumber(), Number.NaN, [], 'number', 'non-finite number'],
])('%o refuses %j', (validator, value, path, expected, received) => {
  expect(validator.check(value, [])).toEqual({ ok: false, path, expected, received });
  expect(validator['~standard'].validate(value)).toEqual({
    issues: [{ message: `must be ${expected}, got ${received}`, path }],
  });
});
