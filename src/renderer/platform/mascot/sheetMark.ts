import { bodies } from './design/bodies.ts';
import { eyeFill } from './design/paint.ts';
import { eyeSpacing, leastSpriteSide } from './design/space.ts';
import type { Loop } from './geometry/polygons.ts';
import { type BodyPose, poseRotation, rotate } from './geometry/rotation.ts';
import type { Vec2 } from './geometry/vectors.ts';
import type { BodyKey, MascotAppearance } from './model.ts';
import { bodyGeometry, eyesOnBody } from './solids/bodyGeometry.ts';
import { proofFaces } from './solids/proofFaces.ts';
import { svgText } from './svg/element.ts';
import { loopPath } from './svg/numbers.ts';
import { solidDocument } from './svg/solidDocument.ts';

interface SheetMark {
  body: BodyKey;
  appearance: MascotAppearance;
  /** Side of the picture; the body nearly fills it. */
  size: number;
  pose?: Partial<BodyPose>;
  isProof?: boolean;
}

let count = 0;

/** A body with two plain eyes, for the sheets of those who shape bodies. */
export function sheetMark({ body, appearance, size, pose: turned, isProof = false }: SheetMark): string {
  const pose = { yaw: 0, pitch: 0, roll: 0, ...turned };
  const drawingSize = size * 1.6;
  const side = Math.max(drawingSize, leastSpriteSide);
  const geometry = bodyGeometry(body, pose, side, appearance);
  const eyes = { loops: plainEyes(body), shiftY: 0 };
  const polygons = body === 'blob' ? eyesOnBall(eyes.loops, pose, side) : eyesOnBody(body, pose, side, eyes);
  count += 1;
  const drawing = solidDocument(
    {
      size: drawingSize,
      sprite: side,
      transform: `scale(${drawingSize / side})`,
      body: [geometry.path],
      bodyFill: appearance.ink,
      eyes: polygons.map(loopPath),
      eyeFill: eyeFill(appearance),
      proof: isProof
        ? { baseFill: appearance.ink, faces: proofFaces(body, pose, side, appearance.ink) }
        : null,
      stem: geometry.extras,
    },
    appearance,
    `mark${count}`,
    drawingSize,
  );
  const margin = (size - drawingSize) / 2;
  return svgText(drawing).replace('<svg', `<svg x="${margin}" y="${margin}"`);
}

/** Two plain open eyes where the body's face is. */
function plainEyes(body: BodyKey): Loop[] {
  const { lift, scale } = bodies[body].face;
  return [-1, 1].map((side) =>
    Array.from({ length: 40 }, (_, k): Vec2 => {
      const angle = ((k + 0.5) / 40) * 2 * Math.PI;
      const [x, y] = [(side * eyeSpacing) / 2 + 0.128 * Math.cos(angle), 0.128 * Math.sin(angle)];
      return [x * scale, lift + (y + Math.sign(y) * 0.172) * scale];
    }),
  );
}

const eyesOnBall = (loops: readonly Loop[], pose: BodyPose, side: number): Loop[] =>
  loops.map((loop) =>
    loop.flatMap(([x, y]): Vec2[] => {
      const [u, v, depth] = rotate(poseRotation(pose), [x, y, Math.sqrt(1 - x * x - y * y)]);
      return depth > 0 ? [[side / 2 + 0.3 * side * u, side / 2 - 0.3 * side * v]] : [];
    }),
  );
