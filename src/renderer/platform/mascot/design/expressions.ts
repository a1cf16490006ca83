import { capsuleEye, linePath, ovalEye, strokeEye } from '../eyes/pose.ts';
import type { EyePair, EyePose } from '../model.ts';

const both = (eye: EyePose): EyePair => [eye, eye];

const openTilt = 0.05;

/** A round arch; its ends stand on the eye's middle line. */
const arch = (halfWidth: number, height: number, base: number) => {
  const [pull, top] = [0.58, base + height];
  return [
    [-halfWidth, base],
    [-halfWidth * 0.94, base + height * pull],
    [-halfWidth * pull, top],
    [0, top],
    [halfWidth * pull, top],
    [halfWidth * 0.94, base + height * pull],
    [halfWidth, base],
  ].flat();
};

/** Every face that a Bot can make. The eyes are all of it. */
export const expressions = {
  neutral: both(capsuleEye(0.293, 0.125, { tilt: openTilt })),
  /** Reading or writing: the lids follow the eyes down. */
  reading: both(capsuleEye(0.232, 0.125, { off: [0, -0.085], tilt: 0.02 })),
  happy: both(strokeEye(0.076, arch(0.165, 0.172, -0.088), { off: [0.02, 0] })),
  wide: both(ovalEye([0.185, 0.326], { off: [0.01, 0.02] })),
  squint: both(strokeEye(0.118, linePath([-0.056, 0], [0.056, 0]), { off: [0.01, -0.01], tilt: -0.157 })),
  asleep: both(strokeEye(0.076, linePath([-0.141, 0], [0.141, 0]), { off: [0.01, -0.03] })),
  /** One eye larger: it wonders. */
  curious: [
    capsuleEye(0.25, 0.118, { tilt: openTilt }),
    capsuleEye(0.325, 0.138, { off: [0, 0.03], tilt: openTilt }),
  ],
} satisfies Record<string, EyePair>;

export type Expression = keyof typeof expressions;

export const isExpression = (name: unknown): name is Expression =>
  typeof name === 'string' && Object.hasOwn(expressions, name);
