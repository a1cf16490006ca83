import { expect, test } from 'vitest';
import { gestureOf } from './wheel.ts';
import { clamped, fitted, zoomed } from './zoom.ts';

const zoomIn = { kind: 'zoom', factor: expect.toSatisfy((factor: number) => factor > 1) };

test.each([
  [{}, false, zoomIn],
  [{ ctrlKey: true }, true, zoomIn],
  [{ deltaMode: 1 }, true, { kind: 'pan', dy: 48 }],
  [{ shiftKey: true }, true, { kind: 'pan', dx: 3, dy: 0 }],
])('the gesture of a wheel with %j, where selectable is %s', (given, isSelectable, gesture) => {
  const wheel = {
    deltaMode: 0,
    deltaX: 0,
    deltaY: -3,
    ctrlKey: false,
    metaKey: false,
    shiftKey: false,
    ...given,
  };
  expect(gestureOf(wheel, isSelectable)).toMatchObject(gesture);
});

test('zooming keeps the anchor in place, and the content never leaves the viewport', () => {
  const sizes = { content: { width: 400, height: 400 }, viewport: { width: 600, height: 600 } };
  expect(zoomed({ scale: 1, x: 100, y: 100 }, 2, sizes, { x: 200, y: 100 })).toEqual({
    scale: 2,
    x: 0,
    y: 100,
  });
  expect(clamped({ scale: 1, x: -9000, y: 9000 }, sizes)).toEqual({ scale: 1, x: -100, y: 300 });
});

test('content that fits the viewport stays centred, wherever the pointer is while zooming', () => {
  const sizes = { content: { width: 400, height: 300 }, viewport: { width: 600, height: 600 } };
  const [corner, other] = [
    { x: 0, y: 0 },
    { x: 600, y: 600 },
  ];
  const smaller = zoomed(fitted(sizes), 0.8, sizes, corner);
  expect(smaller.x + 200 * smaller.scale).toBeCloseTo(300);
  expect(smaller.y + 150 * smaller.scale).toBeCloseTo(300);
  const inAndOut = zoomed(zoomed(fitted(sizes), 1.1, sizes, corner), 1 / 1.1, sizes, other);
  expect(inAndOut.x).toBeCloseTo(fitted(sizes).x);
});
