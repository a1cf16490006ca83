import { invariant } from '../../../../foundation/errors/invariant.ts';
import type { EyeCapsule } from '../design/eyeCapsules.ts';
import { cross3, dot3, normalize3, scale3, subtract3, type Vec3 } from '../geometry/vectors.ts';

/** The plane in which an eye is drawn, laid against the ball. */
export interface CapsuleFrame {
  /** Towards the eye's middle. */
  M: Vec3;
  /** Up along the eye. */
  T: Vec3;
  /** Away from the middle of the face. */
  C: Vec3;
}

export function capsuleFrames(capsules: readonly EyeCapsule[]): readonly [CapsuleFrame, CapsuleFrame] {
  const [left, right] = capsules;
  invariant(left && right, 'Vuvure Dar defines exactly two eye capsules');
  return [frameOf(left), frameOf(right)];
}

function frameOf({ A, B }: EyeCapsule): CapsuleFrame {
  const M = normalize3([A[0] + B[0], A[1] + B[1], A[2] + B[2]]);
  const along = normalize3(subtract3(B, scale3(M, dot3(B, M))));
  const T = along[1] < 0 ? scale3(along, -1) : along;
  const across = cross3(M, T);
  return { M, T, C: across[0] < 0 === M[0] < 0 ? across : scale3(across, -1) };
}
