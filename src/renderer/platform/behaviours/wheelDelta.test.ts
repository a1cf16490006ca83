import { expect, test } from 'vitest';
import { horizontalWheelDelta } from './wheelDelta.ts';

const still = { deltaX: 0, deltaY: 0, deltaMode: 0, ctrlKey: false };
const page = { clientWidth: 300, clientHeight: 200 };

test.each([
  ['a wheel that only turns one way', { deltaY: 40 }, 40],
  ['a sideways swipe', { deltaX: -30, deltaY: 4 }, -30],
  ['a drift of a vertical swipe', { deltaX: 2, deltaY: 40 }, 40],
  ['a turn in lines', { deltaY: 3, deltaMode: 1 }, 48],
  ['a turn in pages', { deltaX: 1, deltaMode: 2 }, 300],
  ['a pinch', { deltaY: 40, ctrlKey: true }, null],
  ['no turn', {}, null],
])('%s scrolls sideways by $2', (_, turn, wanted) => {
  expect(horizontalWheelDelta({ ...still, ...turn }, page)).toBe(wanted);
});

test('in right-to-left text, turning the wheel down scrolls left, and a sideways swipe stays as it is', () => {
  expect(horizontalWheelDelta({ ...still, deltaY: 40 }, page, 'rtl')).toBe(-40);
  expect(horizontalWheelDelta({ ...still, deltaX: 40 }, page, 'rtl')).toBe(40);
});
