import { expect, test } from 'vitest';
import { flattenLoops } from './flattenPath.ts';
import { SvgPathBuilder } from './pathBuilder.ts';

test('reading a path never hangs on stray numbers', () => {
  expect(flattenLoops('M0 0L10 0L10 10Z5 5 5 5', 100).flat()).toHaveLength(7);
  expect(flattenLoops('3 4Z', 4).flat()).toEqual([]);
});

test('an arc stays on its ellipse, both ways round', () => {
  for (const sweep of [5.5, -2]) {
    const [loop = []] = flattenLoops(new SvgPathBuilder().move(60, 50).arc(50, 50, 10, 20, 0, sweep).d, 1);
    for (const [x, y] of loop) expect(Math.hypot((x - 50) / 10, (y - 50) / 20)).toBeCloseTo(1, 2);
    const [x = 0, y = 0] = loop.at(-1) ?? [];
    expect(Math.atan2((y - 50) / 20, (x - 50) / 10)).toBeCloseTo(
      Math.atan2(Math.sin(sweep), Math.cos(sweep)),
      2,
    );
  }
});
