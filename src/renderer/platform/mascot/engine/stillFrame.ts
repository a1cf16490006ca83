import { defaultZoom } from '../design/space.ts';
import { expressions, type Expression } from '../design/expressions.ts';
import { poseQuaternion } from '../geometry/rotation.ts';
import type { BodyKey, MascotFrame } from '../model.ts';

/** A body at rest, looking ahead. */
export const stillFrame = (body: BodyKey, face: Expression = 'neutral'): MascotFrame => ({
  body,
  zoom: defaultZoom,
  squash: [1, 1],
  squashAnchor: 0,
  offset: [0, 0],
  quat: poseQuaternion({ yaw: 0, pitch: 0, roll: 0 }),
  eyes: expressions[face],
  glow: null,
});
