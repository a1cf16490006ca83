import { expect, test } from 'vitest';
import { moveBeside, pinInsertionPoint } from './pinOrder.ts';

const slot = (id: string, left: number, top: number) => ({
  id,
  rect: { left, top, right: left + 40, bottom: top + 40, width: 40, height: 40 },
});
const slots = [slot('a', 0, 0), slot('b', 50, 0), slot('c', 0, 50)];

test.each([
  [{ x: 30, y: 44 }, 1, 'before b'],
  [{ x: 10, y: 46 }, 1, 'before c'],
  [{ x: 10, y: 60 }, -1, 'after c'],
  [{ x: 0, y: 200 }, 1, 'after c'],
] as const)('dropping at %o, in reading direction %i, places a pin %s', (pointer, direction, place) => {
  const point = pinInsertionPoint(slots, pointer, direction);
  expect(`${point?.side} ${point?.id}`).toBe(place);
});

test.each([
  ['c', 'before', 'a', ['c', 'a', 'b']],
  ['new', 'after', 'c', ['a', 'b', 'c', 'new']],
  ['a', 'before', 'b', null],
  ['a', 'after', 'a', null],
] as const)('%s moved %s %s', (id, side, target, order) => {
  expect(moveBeside(['a', 'b', 'c'], id, { id: target, side })).toEqual(order);
});
