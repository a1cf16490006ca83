import { expect, test } from 'vitest';
import { allAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import { stillFrame } from '../engine/stillFrame.ts';
import { signedArea } from '../geometry/polygons.ts';
import type { BodyKey } from '../model.ts';
import { composeMark } from './composite.ts';
import { markShape } from './markShape.ts';

const appearance = { ink: '#9386f2', cutout: false };
const areaOf = (loop: Parameters<typeof signedArea>[0] = []) => Math.abs(signedArea(loop));
const compose = (bodies: [BodyKey, number][]) =>
  composeMark(
    {
      frame: stillFrame('blob', 'happy'),
      bodies: bodies.map(([body, weight]) => ({ body, weight })),
      morph: null,
      appearance,
    },
    200,
  );

test('a change of shape begins and ends without a jump', () => {
  for (const body of allAvatarShapes) {
    const whole = areaOf(markShape(stillFrame(body), 200, appearance).outline);
    const other = body === 'blob' ? 'star' : 'blob';
    expect(areaOf(compose([[body, 1]]).body) / whole, body).toBeCloseTo(1, 2);
    const [nearly, alone] = [
      compose([
        [body, 0.999],
        [other, 0.001],
      ]),
      compose([[body, 1]]),
    ];
    expect(areaOf(nearly.body) / whole, body).toBeCloseTo(1, 2);
    nearly.eyes.forEach((eye, index) => {
      expect(areaOf(eye) / areaOf(alone.eyes[index]), `eye of ${body}`).toBeCloseTo(1, 1);
    });
  }
});
