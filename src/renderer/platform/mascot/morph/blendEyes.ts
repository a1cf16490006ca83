import { centroidOf, edgesOf, type Loop, signedArea } from '../geometry/polygons.ts';
import { mix2, type Vec2 } from '../geometry/vectors.ts';
import type { MarkShape } from './markShape.ts';
import { blendLoops } from './stations.ts';

/** Eyes this close, in radii, are the same eye on another body. */
const matchFactor = 0.45;
const stationCount = 44;

export interface WeightedShape {
  shape: MarkShape;
  weight: number;
}

interface EyeGroup {
  anchor: Vec2;
  loops: Map<MarkShape, Loop>;
}

/** Each eye on its way between bodies. One that only some bodies have grows out of its middle. */
export function blendEyes(shapes: readonly WeightedShape[]): Loop[] {
  const reach = (shapes[0]?.shape.radius ?? 0) * matchFactor;
  const groups: EyeGroup[] = [];
  for (const { shape } of shapes) {
    for (const eye of shape.eyes) {
      const anchor = centroidOf(eye);
      const known = groups.find(
        (group) =>
          !group.loops.has(shape) &&
          Math.hypot(group.anchor[0] - anchor[0], group.anchor[1] - anchor[1]) <= reach,
      );
      if (known) known.loops.set(shape, eye);
      else groups.push({ anchor, loops: new Map([[shape, eye]]) });
    }
  }
  return groups.map(({ anchor, loops }) =>
    blendLoops(
      shapes.map(({ shape, weight }) => {
        const eye = loops.get(shape);
        return { weight, loop: eye ? walkLoop(eye) : Array.from({ length: stationCount }, () => anchor) };
      }),
    ),
  );
}

/**
 * Points at even distances along an eye, from above its middle. Eyes may be arches, so directions from the middle would
 * not do.
 */
function walkLoop(eye: Loop): Vec2[] {
  const loop = signedArea(eye) > 0 ? eye : [...eye].reverse();
  const edges = [...edgesOf(loop)];
  const lengths = edges.map(([[ax, ay], [bx, by]]) => Math.hypot(bx - ax, by - ay));
  const total = lengths.reduce((sum, length) => sum + length, 0);
  const start = topOf(edges, lengths, centroidOf(loop)[0]);

  const points: Vec2[] = [];
  let [edge, passed] = [0, 0];
  for (let k = 0; k < stationCount; k++) {
    const wanted = start + (k / stationCount) * total;
    while (passed + (lengths[edge % edges.length] ?? 0) < wanted && edge < 2 * edges.length) {
      passed += lengths[edge % edges.length] ?? 0;
      edge += 1;
    }
    const [from, to] = edges[edge % edges.length] ?? [[0, 0] as const, [0, 0] as const];
    points.push(mix2(from, to, (wanted - passed) / (lengths[edge % edges.length] || 1)));
  }
  return points;
}

/** How far along the loop its highest point above `x` lies; pixels run down. */
function topOf(edges: readonly (readonly [Vec2, Vec2])[], lengths: readonly number[], x: number): number {
  let [top, place, passed] = [Infinity, 0, 0];
  edges.forEach(([[ax, ay], [bx, by]], index) => {
    const length = lengths[index] ?? 0;
    if (ax <= x !== bx <= x) {
      const share = (x - ax) / (bx - ax);
      const y = ay + (by - ay) * share;
      if (y < top) [top, place] = [y, passed + share * length];
    }
    passed += length;
  });
  return place;
}
