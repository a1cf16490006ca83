import { expect, test } from 'vitest';
import { structuralEquals } from './structuralEquals.ts';

const loop = () => {
  const list: unknown[] = [1];
  list.push({ list });
  return list;
};
const item = { id: 1 };

const cases: [string, unknown, unknown, boolean][] = [
  ['records in another order', { a: [1, Number.NaN], b: null }, { b: null, a: [1, Number.NaN] }, true],
  ['a member that is missing and one that is undefined', { a: undefined }, { b: undefined }, false],
  ['a list with a hole', Array.from({ length: 1 }), [1], false],
  ['a list and a record with its members', [1], { 0: 1 }, false],
  ['lists that hold themselves', loop(), loop(), true],
  ['maps', new Map([['a', { n: 1 }]]), new Map([['a', { n: 1 }]]), true],
  ['maps with other values', new Map([['a', { n: 1 }]]), new Map([['a', { n: 2 }]]), false],
  ['sets of the same thing', new Set([item]), new Set([item]), true],
  ['sets of things that look alike', new Set([{ id: 1 }]), new Set([{ id: 1 }]), false],
  ['dates', new Date(0), new Date(0), false],
];

test.each(cases)('compares %s as equal: $3', (_, a, b, want) => expect(structuralEquals(a, b)).toBe(want));
