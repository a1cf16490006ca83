import { eyeCapsules } from '../design/eyeCapsules.ts';
import { capsuleFrames } from '../eyes/capsuleFrames.ts';
import { eyeOnBall } from '../eyes/eyeOnBall.ts';
import { quaternionRotation } from '../geometry/rotation.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { MascotAppearance, MascotFrame, SphereDrawing } from '../model.ts';
import { clipToBody } from '../sphere/clipToBody.ts';
import { sphereGlow } from '../sphere/glow.ts';
import { notchedBody } from '../sphere/notchedBody.ts';
import { sphereProof } from '../sphere/proof.ts';
import { type BallPlace, type SegmentLoop, segmentPath, wholeEllipse } from '../sphere/segments.ts';

const frames = capsuleFrames(eyeCapsules);

/** The drawn middle of a body, in a square drawing of this size. */
export function bodyCenter({ zoom, squash, squashAnchor, offset }: MascotFrame, size: number): Vec2 {
  const radius = (zoom * size) / 2;
  return [size / 2 + radius * offset[0], size / 2 - radius * (squashAnchor * (1 - squash[1]) + offset[1])];
}

export interface SphereGeometry {
  radii: Vec2;
  place: BallPlace;
  /** In ball units, already cut to the body. */
  eyes: readonly SegmentLoop[];
}

/** Null for a body without any extent. `detail` is how many screen pixels a pixel of the drawing has. */
export function sphereGeometry(frame: MascotFrame, size: number, detail = 1): SphereGeometry | null {
  const radius = (frame.zoom * size) / 2;
  const radii: Vec2 = [Math.abs(frame.squash[0]), Math.abs(frame.squash[1])];
  if (radius === 0 || radii[0] === 0 || radii[1] === 0) return null;
  const [x, y] = bodyCenter(frame, size);
  const turn = quaternionRotation(frame.quat);
  const eyes = (frame.eyes ?? []).flatMap((pose, index) => {
    const eye = { pose, frame: frames[index === 0 ? 0 : 1], isMirrored: index === 0 };
    return eyeOnBall(eye, turn, Math.abs(radius) * detail).flatMap((seen) => {
      const clipped = clipToBody(seen, radii);
      return clipped ? [clipped] : [];
    });
  });
  return { radii, place: { x, y, radius }, eyes };
}

interface SphereOptions {
  isProof: boolean;
  detail?: number;
}

export function sphereDrawing(
  frame: MascotFrame,
  appearance: MascotAppearance,
  size: number,
  { isProof, detail }: SphereOptions,
): SphereDrawing {
  const geometry = sphereGeometry(frame, size, detail);
  if (!geometry) return { size, body: '', eyes: '', glow: null, proof: null };
  const { radii, place, eyes } = geometry;
  const pathOf = (loops: readonly SegmentLoop[]) => loops.map((loop) => segmentPath(loop, place)).join('');
  return {
    size,
    body: pathOf(appearance.cutout ? notchedBody(radii, eyes) : [wholeEllipse(radii)]),
    eyes: appearance.cutout ? '' : pathOf(eyes),
    glow: frame.glow && sphereGlow(frame.glow, radii, place),
    proof: isProof ? sphereProof(frame, appearance, radii, place, size) : null,
  };
}
