import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { oncePerFrame } from './oncePerFrame.ts';

test('in a burst of changes, the first is passed on at once and the last with the next frame', async () => {
  const cell = createCell(0);
  const paced = oncePerFrame(cell);
  const told: number[] = [];
  const stop = paced.subscribe(() => told.push(paced.get()));
  for (let value = 1; value <= 500; value++) cell.set(value);
  expect(told).toEqual([1]);
  await expect.poll(() => told).toEqual([1, 500]);
  stop();
});
