import { expect, test } from 'vitest';
import { signedArea } from '../geometry/polygons.ts';
import { poseRotation, rotate } from '../geometry/rotation.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import { flattenLoops } from '../svg/flattenPath.ts';
import { clipToBody } from './clipToBody.ts';
import { frontPart } from './limb.ts';
import { notchedBody } from './notchedBody.ts';
import { type SegmentLoop, segmentPath, wholeEllipse } from './segments.ts';

const place = { x: 0, y: 0, radius: 100 };
const middle: Vec3 = [0.25, 0, Math.sqrt(1 - 0.25 ** 2)];
const eye = Array.from({ length: 32 }, (_, k): Vec3 => {
  const angle = (k / 32) * 2 * Math.PI;
  const [x, y] = [0.25 + 0.13 * Math.cos(angle), 0.3 * Math.sin(angle)];
  return [x, y, Math.sqrt(1 - x * x - y * y)];
});

const areaOf = (loops: readonly SegmentLoop[]) =>
  loops.map((loop) => Math.abs(signedArea(flattenLoops(segmentPath(loop, place), 1).flat())));

test('an eye cut out of the body has the same area as one painted on it, wherever it turns', () => {
  for (const radii of [
    [1, 1],
    [1.1, 0.9],
    [0.85, 1.15],
  ] satisfies Vec2[]) {
    const [whole = 0] = areaOf([wholeEllipse(radii)]);
    for (let yaw = 0; yaw < 360; yaw += 7) {
      for (const pitch of [0, 35, -80]) {
        const rotation = poseRotation({ yaw, pitch, roll: 20 });
        const [x, y] = rotate(rotation, middle);
        const seen = frontPart(
          eye.map((point) => rotate(rotation, point)),
          Math.atan2(y, x),
        );
        const clipped = seen && clipToBody(seen, radii);
        const [covered = 0] = clipped ? areaOf([clipped]) : [];
        const [body = 0, ...holes] = areaOf(notchedBody(radii, clipped ? [clipped] : []));
        const left = body - holes.reduce((sum, hole) => sum + hole, 0);
        expect(Math.abs(whole - covered - left), `${radii.join()} ${yaw} ${pitch}`).toBeLessThan(
          0.002 * whole,
        );
        expect(covered).toBeLessThan(0.05 * whole);
      }
    }
  }
});

test('an outline around the whole body clips to the body, one beside it to nothing', () => {
  const square = (x: number): SegmentLoop =>
    [
      [x + 3, 3],
      [x - 3, 3],
      [x - 3, -3],
      [x + 3, -3],
    ].map(([px = 0, py = 0]) => ({ kind: 'line', to: [px, py] }));
  expect(clipToBody(square(0), [1, 0.8])).toEqual(wholeEllipse([1, 0.8]));
  expect(clipToBody(square(9), [1, 0.8])).toBeNull();
});
