import { expect, test } from 'vitest';
import { areJsonValuesEqual, isJsonValue } from './json.ts';

test.each([
  [{ a: 1, b: undefined }, { a: 1 }, true],
  [{ a: 1, b: { c: [1, null] } }, { b: { c: [1, null] }, a: 1 }, true],
  [{ a: undefined, b: 1 }, { a: 1, b: undefined }, false],
  [[1, 2], [2, 1], false],
  [{ a: [{ b: undefined }] }, { a: [{}] }, true],
  [[1], { 0: 1 }, false],
  [[], {}, false],
  [{}, [], false],
  [{}, new Map(), false],
  [{ toString: undefined }, {}, true],
  [{ valueOf: 1 }, { a: 1 }, false],
])('%j and %j are equal: %s', (one, other, areEqual) => {
  expect(areJsonValuesEqual(one, other)).toBe(areEqual);
});

test.each([
  [{ a: [null, 'x', 1, true] }, true],
  [{ a: { b: Number.POSITIVE_INFINITY } }, false],
  [{ a: undefined }, false],
  [[1n], false],
])('%o is JSON: %s', (value, isJson) => {
  expect(isJsonValue(value)).toBe(isJson);
});
