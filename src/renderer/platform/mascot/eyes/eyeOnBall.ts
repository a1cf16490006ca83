import { type Rotation, rotate } from '../geometry/rotation.ts';
import type { Vec3 } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';
import { frontPart } from '../sphere/limb.ts';
import type { SegmentLoop } from '../sphere/segments.ts';
import type { CapsuleFrame } from './capsuleFrames.ts';
import { eyeContour } from './eyeContour.ts';

interface BallEye {
  pose: EyePose;
  frame: CapsuleFrame;
  /** The left eye is drawn the other way round, so its outline has to run back. */
  isMirrored: boolean;
}

/** What is seen of an eye on the turned ball. Distances in the eye's plane are arcs on the ball. */
export function eyeOnBall(
  { pose, frame, isMirrored }: BallEye,
  turn: Rotation,
  pixels: number,
): SegmentLoop[] {
  const [m, c, t] = [rotate(turn, frame.M), rotate(turn, frame.C), rotate(turn, frame.T)];
  const [cos, sin] = [Math.cos(pose.tilt), Math.sin(pose.tilt)];
  const onBall = (x: number, flatY: number): Vec3 => {
    const y = flatY * pose.lidY;
    const a = pose.off[0] + cos * x + sin * y;
    const b = pose.off[1] - sin * x + cos * y;
    const arc = Math.sqrt(a * a + b * b);
    const out = arc <= 1e-12 ? 1 : Math.sin(arc) / arc;
    const along = (axis: 0 | 1 | 2) => Math.cos(arc) * m[axis] + out * (a * c[axis] + b * t[axis]);
    return [along(0), along(1), along(2)];
  };

  const limbAngle = Math.atan2(m[1], m[0]);
  return eyeContour(pose, pixels * Math.max(1, pose.lidY)).flatMap((contour) => {
    const loop = contour.map(([x, y]) => onBall(x, y));
    const seen = frontPart(isMirrored ? loop.reverse() : loop, limbAngle);
    return seen && seen.length > 0 ? [seen] : [];
  });
}
