import { outlineReach } from '../geometry/outlineReach.ts';
import type { Loop } from '../geometry/polygons.ts';
import { shortTurn, type Vec2 } from '../geometry/vectors.ts';
import type { MarkShape } from './markShape.ts';

const fullTurn = 2 * Math.PI;
const fixedCount = 96;
/** Radians between neighbours; closer ones would draw the same point twice. */
const leastGap = 0.006;
const sharpTurn = 0.22;

/** Directions in which outlines are compared: evenly spread, and wherever one of them has a corner. */
export function stationsOf(shapes: readonly MarkShape[]): number[] {
  const fixed = Array.from({ length: fixedCount }, (_, k) => (k / fixedCount) * fullTurn);
  const all = [...fixed, ...shapes.flatMap(cornerAngles)].sort((a, b) => a - b);
  return all.filter((angle, index) => index === 0 || angle - (all[index - 1] ?? 0) > leastGap);
}

function cornerAngles({ outline, center: [cx, cy] }: MarkShape): number[] {
  return outline.flatMap(([x, y], index) => {
    const [ax, ay] = outline.at(index - 1) ?? [x, y];
    const [bx, by] = outline[(index + 1) % outline.length] ?? [x, y];
    const turn = shortTurn(Math.atan2(y - ay, x - ax), Math.atan2(by - y, bx - x));
    if (Math.abs(turn) < sharpTurn) return [];
    const angle = Math.atan2(y - cy, x - cx);
    return [angle < 0 ? angle + fullTurn : angle];
  });
}

/** Points of an outline in each direction from its centre, relative to the centre. */
export function sampleOutline({ outline, center }: MarkShape, stations: readonly number[]): Vec2[] {
  const reach = outlineReach([outline], center);
  return stations.map((angle) => pointAt(angle, reach(angle)));
}

export const pointAt = (angle: number, distance: number): Vec2 => [
  distance * Math.cos(angle),
  distance * Math.sin(angle),
];

/** The mean of outlines with the same number of points. */
export function blendLoops(loops: readonly { loop: Loop; weight: number }[]): Vec2[] {
  const total = loops.reduce((sum, { weight }) => sum + weight, 0) || 1;
  return (loops[0]?.loop ?? []).map((_, index) => {
    let [x, y] = [0, 0];
    for (const { loop, weight } of loops) {
      const [px, py] = loop[index] ?? [0, 0];
      x += (weight / total) * px;
      y += (weight / total) * py;
    }
    return [x, y];
  });
}
