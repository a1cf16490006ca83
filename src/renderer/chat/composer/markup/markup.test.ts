import { expect, test } from 'vitest';
import { imageMarkupInstructionsOf } from './instructions.ts';
import { badgeCornerOf, strokePathOf } from './marks.ts';
import { createImageMarkupStore, imageToSend, marksOn } from './markupStore.ts';

const size = { width: 100, height: 200 };

test.each([
  [[], ''],
  [[0.5], 'M 50 100 L 50 100'],
  [[0, 1], 'M 0 0 L 100 200'],
  [[0, 0.5, 1], 'M 0 0 Q 50 100 75 150 L 100 200'],
])('the stroke along the diagonal through %j', (steps, path) => {
  expect(
    strokePathOf(
      steps.map((step) => ({ x: step, y: step })),
      size,
    ),
  ).toBe(path);
});

test('a badge in the top right corner stays inside the image', () => {
  const pin = { kind: 'pin', point: { x: 0.99, y: 0.01 }, hue: '', comment: '' } as const;
  expect(badgeCornerOf(pin, size, 22)).toEqual({ x: 78, y: 0 });
});

test('the instructions mention only what was marked, a comment to a line', () => {
  expect(imageMarkupInstructionsOf({ hasDrawing: false, comments: [] })).toEqual([]);
  expect(imageMarkupInstructionsOf({ hasDrawing: true, comments: [] })).toHaveLength(3);
  const lines = imageMarkupInstructionsOf({ hasDrawing: false, comments: ['No\nhat', 'Blue'] });
  expect(lines.slice(2, -1)).toEqual(['  1. No hat', '  2. Blue']);
});

test('marks stay on their picture while others are marked and sent', () => {
  const store = createImageMarkupStore();
  const pin = (comment: string) => ({ kind: 'pin', point: { x: 0, y: 0 }, hue: '', comment }) as const;
  const markOn = (source: string, comment: string) => {
    const close = store.enter({ scope: 'bot', source });
    store.add(pin(comment));
    return close;
  };
  markOn('bay', 'A boat')();
  const close = markOn('town', 'A tower');
  const sent = imageToSend(store.read())!;
  expect(sent.source).toBe('town');
  store.beginSend();
  store.undo();
  store.exit();
  expect(marksOn(store.read(), 'town')).toHaveLength(1);
  store.finishSend(sent);
  expect(store.read().images).toEqual([{ source: 'bay', marks: [pin('A boat')] }]);

  // The chip’s button, while the other picture is still open.
  store.exit();
  store.toggleArmed();
  store.add(pin('A bridge'));
  close();
  expect(store.read()).toMatchObject({ open: null, images: [{ source: 'town' }] });
});
