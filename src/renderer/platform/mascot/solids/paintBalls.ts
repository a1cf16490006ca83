import type { Vec3 } from '../geometry/vectors.ts';
import type { Ball, PaintedPath } from '../model.ts';
import { loopPath } from '../svg/numbers.ts';
import { FillGroups } from './fillGroups.ts';
import type { View } from './paintMesh.ts';

const bands = 6;
const segments = 36;
const pixelTolerance = 0.25;

/** Cuts of a patch's outer edge, so that a large ball's rim stays round. */
const rimCuts = (pixels: number) => Math.max(1, Math.ceil(Math.sqrt(pixels) / 4));

/** Flat-shaded patches, ball by ball from back to front; patches inside another ball are left out. */
export function paintBalls(
  balls: readonly Ball[],
  { rotate, place, radius: unit, shade }: View,
): PaintedPath[] {
  const seen = balls
    .map(({ center, radius }) => ({ center: rotate(center), radius }))
    .sort((a, b) => a.center[2] + a.radius - b.center[2] - b.radius);
  const tolerance = pixelTolerance / unit;
  return seen.flatMap((ball) => {
    const covering = seen.filter((other) => other !== ball && other.radius > tolerance);
    const isHidden = (points: readonly Vec3[]) =>
      covering.some(({ center: [cx, cy, cz], radius }) =>
        points.every(
          ([x, y, z]) => (x - cx) ** 2 + (y - cy) ** 2 + (z - cz) ** 2 < (radius - tolerance) ** 2,
        ),
      );
    const groups = new FillGroups();
    for (let band = 0; band < bands; band++) {
      for (let segment = 0; segment < segments; segment++) {
        const cuts = band === bands - 1 ? rimCuts(ball.radius * unit) : 1;
        const patch = patchOf(ball, band, segment, cuts);
        if (isHidden(patch)) continue;
        groups.add(shade(direction(band + 0.5, segment + 0.5)), loopPath(patch.map(place)));
      }
    }
    return groups.paths();
  });
}

/** A direction on the half that faces the viewer, counted in bands from its middle and segments around it. */
function direction(band: number, segment: number): Vec3 {
  const polar = ((band / bands) * Math.PI) / 2;
  const around = (segment / segments) * 2 * Math.PI;
  return [Math.sin(polar) * Math.cos(around), Math.sin(polar) * Math.sin(around), Math.cos(polar)];
}

function patchOf(
  { center: [cx, cy, cz], radius }: Ball,
  band: number,
  segment: number,
  cuts: number,
): Vec3[] {
  const at = (height: number, around: number): Vec3 => {
    const [x, y, z] = direction(height, around);
    return [cx + radius * x, cy + radius * y, cz + radius * z];
  };
  const outer = Array.from({ length: cuts + 1 }, (_, cut) => at(band + 1, segment + cut / cuts));
  return band === 0 ? [at(0, 0), ...outer] : [at(band, segment), ...outer, at(band, segment + 1)];
}
