import { type BodyPose, quaternionRotation, rotationPose } from '../geometry/rotation.ts';
import type { MascotFrame } from '../model.ts';

/** A turn that moves no edge farther than this, in pixels, is not worth a new outline. */
const finestMove = 0.1;

/** How a body stands, in steps just fine enough for its size: poses then repeat, and so do their outlines. */
export function viewPose({ quat, zoom }: Pick<MascotFrame, 'quat' | 'zoom'>, size: number): BodyPose {
  const radius = Math.max(1, (size * Math.abs(zoom)) / 2);
  const finest = ((finestMove / radius) * 180) / Math.PI;
  // Halves of a degree and their halves are exact numbers, so the same step always has the same text.
  const step = 2 ** Math.max(-6, Math.min(0, Math.ceil(Math.log2(finest))));
  const inSteps = (angle: number) => Math.round(angle / step) * step + 0;
  const { yaw, pitch, roll } = rotationPose(quaternionRotation(quat));
  return { yaw: inSteps(yaw), pitch: inSteps(pitch), roll: inSteps(roll) };
}
