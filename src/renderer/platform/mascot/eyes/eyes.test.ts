import { expect, test } from 'vitest';
import { allAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import { expressions, isExpression } from '../design/expressions.ts';
import { stillFrame } from '../engine/stillFrame.ts';
import { boundsOf, isInside, signedArea } from '../geometry/polygons.ts';
import { poseQuaternion } from '../geometry/rotation.ts';
import type { EyePair } from '../model.ts';
import { markShape } from '../morph/markShape.ts';
import { morphPoses } from './morphPoses.ts';

const size = 200;
const appearance = { ink: '#9386f2', cutout: false };
const faces = Object.keys(expressions).filter(isExpression);

const eyesOf = (body: (typeof allAvatarShapes)[number], eyes: EyePair, yaw = 0) =>
  markShape(
    { ...stillFrame(body), eyes, quat: poseQuaternion({ yaw, pitch: 0, roll: 0 }) },
    size,
    appearance,
  );

test.each(allAvatarShapes)(
  'every face of %s has two eyes, apart from each other and within the body',
  (body) => {
    for (const face of faces) {
      for (const yaw of [-14, 0, 14]) {
        const { eyes, outline } = eyesOf(body, expressions[face], yaw);
        const where = `${face} ${yaw}`;
        expect(eyes, where).toHaveLength(2);
        const [left, right] = eyes.map(boundsOf);
        expect(left?.right, where).toBeLessThan(right?.left ?? 0);
        expect(
          eyes.flat().every((point) => isInside(point, outline)),
          where,
        ).toBe(true);
      }
    }
  },
);

test('an eye grows steadily from a stroke into an oval, on the ball as on a flat body', () => {
  for (const body of ['blob', 'flower'] as const) {
    const areas = Array.from({ length: 11 }, (_, k) => {
      const eye = morphPoses(expressions.neutral[0], expressions.wide[0], k / 10);
      return Math.abs(signedArea(eyesOf(body, [eye, eye]).eyes[0] ?? []));
    });
    const steps = areas.slice(1).map((area, index) => area / (areas[index] ?? area));
    expect(Math.min(...steps), body).toBeGreaterThan(0.98);
    expect(Math.max(...steps), body).toBeLessThan(1.15);
  }
});
