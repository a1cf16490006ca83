import type { Vec2 } from '../geometry/vectors.ts';

type Circle = readonly [x: number, y: number, radius: number];

const ring = (count: number, start: number, distance: number, radius: number): Circle[] =>
  Array.from({ length: count }, (_, k) => {
    const angle = start + (k / count) * 2 * Math.PI;
    return [distance * Math.cos(angle), distance * Math.sin(angle), radius];
  });

const sixLobes: readonly Circle[] = [[0, 0, 0.36], ...ring(6, -Math.PI / 2, 0.58, 0.33)];
const fourLobes: readonly Circle[] = [[0, 0, 0.6], ...ring(4, Math.PI / 4, 0.56, 0.42)];

/** A thick bow whose ends hang. */
const bow = Array.from({ length: 25 }, (_, k): Circle => {
  const x = (k / 12 - 1) * 0.48;
  return [x, 0.07 - 0.55 * x * x, 0.53];
});

/** The outline around six circles that surround a seventh, in body units. */
export const sixLobedOutline = () => outlineAround(sixLobes, 0.91);
export const fourLobedOutline = () => outlineAround(fourLobes, 1);
export const bowOutline = () => outlineAround(bow, 1.2);

/** The outline around circles that together cover the middle, found along rays from there. */
function outlineAround(circles: readonly Circle[], reach: number): Vec2[] {
  return Array.from({ length: 240 }, (_, k): Vec2 => {
    const angle = (k / 240) * 2 * Math.PI;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    let [low, high] = [0, reach];
    for (let round = 0; round < 22; round++) {
      const middle = (low + high) / 2;
      const isCovered = circles.some(([x, y, r]) => (dx * middle - x) ** 2 + (dy * middle - y) ** 2 < r * r);
      if (isCovered) low = middle;
      else high = middle;
    }
    return [dx * low, dy * low];
  });
}
