import sharp from 'sharp';
import { expect, test } from 'vitest';
import { allAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import { mascotBodyOutlinePath, renderStillMascotSvg } from './stillMascot.ts';

const size = 64;
const alphaOf = async (svg: string) => {
  const { data } = await sharp(Buffer.from(svg)).ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return (x: number, y: number) => data[4 * (y * size + x) + 3] ?? 0;
};

test('a still Bot is a self-contained picture that fits its square', async () => {
  for (const body of allAvatarShapes) {
    const alpha = await alphaOf(renderStillMascotSvg({ body, ink: '#9386f2', size }));
    expect(alpha(size / 2, size / 2), body).toBe(255);
    const rim = Array.from({ length: size }, (_, k) => [
      alpha(k, 0),
      alpha(k, size - 1),
      alpha(0, k),
      alpha(size - 1, k),
    ]);
    expect(Math.max(...rim.flat()), body).toBe(0);
  }
});

test('with two colours a still Bot follows the theme; with one it needs no style', () => {
  const ink = { light: '#111111', dark: '#eeeeee' };
  const pair = renderStillMascotSvg({ body: 'blob', ink, size });
  expect(pair).toMatch(/^<svg [^>]*><style>svg\{--orvo-bot-still-ink:#111111\}@media/);
  expect(renderStillMascotSvg({ body: 'blob', ink: '#111111', size })).not.toMatch(/<style|var\(/);
});

test('an inflated outline surrounds the body at the requested distance', async () => {
  for (const body of ['star', 'cloud', 'heart'] as const) {
    const draw = (inflate: number) => {
      const path = mascotBodyOutlinePath(body, size - 8, { inflate, paint: '#000' });
      return alphaOf(
        `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><g transform="translate(4 4)">${path}</g></svg>`,
      );
    };
    const [inner, outer] = [await draw(0), await draw(3)];
    const isNear = (x: number, y: number, distance: number) => {
      for (let dx = -distance; dx <= distance; dx++) {
        for (let dy = -distance; dy <= distance; dy++) {
          if (dx * dx + dy * dy <= distance * distance && inner(x + dx, y + dy) > 127) return true;
        }
      }
      return false;
    };
    for (let y = 5; y < size - 5; y++) {
      for (let x = 5; x < size - 5; x++) {
        if (isNear(x, y, 2)) expect(outer(x, y), `${body} ${x} ${y}`).toBeGreaterThan(60);
        if (!isNear(x, y, 4)) expect(outer(x, y), `${body} ${x} ${y}`).toBeLessThan(190);
      }
    }
  }
});
