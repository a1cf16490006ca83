import { bodies } from '../design/bodies.ts';
import { eyeFill } from '../design/paint.ts';
import { leastSpriteSide, spriteFill, spriteUnit } from '../design/space.ts';
import { flatEyes } from '../eyes/flatEyes.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { BodyPose } from '../geometry/rotation.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type {
  Glow,
  MascotAppearance,
  MascotFrame,
  PaintedLoops,
  RadialFill,
  SolidOutline,
  SolidSprite,
} from '../model.ts';
import { type BodyGeometry, bodyGeometry, eyesOnBody } from '../solids/bodyGeometry.ts';
import { proofFaces } from '../solids/proofFaces.ts';
import { viewPose } from '../solids/viewPose.ts';
import { glowColor, glowMiddle } from '../sphere/glow.ts';
import { flattenLoops } from '../svg/flattenPath.ts';
import { loopPath, rounded, short } from '../svg/numbers.ts';
import { bodyCenter } from './sphereRenderer.ts';

interface Sprite {
  /** Side of the square in which the body is made. */
  side: number;
  pose: BodyPose;
  geometry: BodyGeometry;
  eyes: readonly Loop[];
  /** Scales and moves that square into the drawing. */
  placement: readonly [a: number, d: number, e: number, f: number];
}

interface SolidOptions {
  isProof: boolean;
  /** Screen pixels to a pixel of the drawing. */
  detail?: number;
}

export function solidSprite(
  frame: MascotFrame,
  appearance: MascotAppearance,
  size: number,
  { isProof, detail }: SolidOptions,
): SolidSprite {
  const { side, pose, geometry, eyes, placement } = spriteOf(frame, appearance, size, detail);
  const [a, d, e, f] = placement;
  const faces =
    isProof && frame.body !== 'pumpkin' ? proofFaces(frame.body, pose, side, appearance.ink) : null;
  const common = {
    size,
    sprite: side,
    transform: `matrix(${rounded(a, 4)} 0 0 ${rounded(d, 4)} ${short(e)} ${short(f)})`,
    proof: faces && { baseFill: appearance.ink, faces },
  };
  if (frame.glow) {
    const body = [geometry.path, ...geometry.extras.map((extra) => extra.d)];
    return { ...common, body, bodyFill: glowFill(frame.glow, side), eyes: [], eyeFill: null, stem: [] };
  }
  return {
    ...common,
    body: [geometry.path],
    bodyFill: appearance.ink,
    eyes: eyes.map(loopPath),
    eyeFill: eyeFill(appearance),
    stem: geometry.extras,
  };
}

const plain: MascotAppearance = { ink: '', cutout: false };

/** The same frame as outlines, for a body that changes into something else. */
export function solidOutline(frame: MascotFrame, size: number, appearance = plain): SolidOutline {
  const { side, geometry, eyes, placement } = spriteOf(frame, appearance, size);
  const [a, d, e, f] = placement;
  const inDrawing = (loop: Loop): Loop => loop.map(([x, y]): Vec2 => [a * x + e, d * y + f]);
  const painted = geometry.extras.map((extra): PaintedLoops => {
    return { fill: extra.fill, loops: flattenLoops(extra.d).map(inDrawing) };
  });
  return {
    center: [(a * side) / 2 + e, (d * side) / 2 + f],
    radius: (frame.zoom * size) / 2,
    body: [inDrawing(geometry.outline), ...painted.flatMap(({ loops }) => loops)],
    eyes: eyes.map(inDrawing),
    ...(painted.length > 0 ? { painted } : {}),
  };
}

function spriteOf(frame: MascotFrame, appearance: MascotAppearance, size: number, detail = 1): Sprite {
  const side = workingSide(Math.max(8, Math.round((size * frame.zoom * detail) / spriteFill)));
  const pose = viewPose(frame, size * detail);
  const radius = (frame.zoom * size) / 2;
  const [x, y] = bodyCenter(frame, size);
  const a = (radius * frame.squash[0]) / spriteUnit(side);
  const d = (radius * frame.squash[1]) / spriteUnit(side);
  return {
    side,
    pose,
    geometry: bodyGeometry(frame.body, pose, side, appearance),
    eyes:
      frame.eyes && !frame.glow
        ? eyesOnBody(frame.body, pose, side, flatEyes(frame.eyes, bodies[frame.body], pose))
        : [],
    placement: [a, d, x - (a * side) / 2, y - (d * side) / 2],
  };
}

/** A growing body keeps the size of its sprite for a while, since outlines are cached by that size. */
function workingSide(side: number): number {
  const steps = Math.max(0, Math.ceil(2 * Math.log2(side / leastSpriteSide)));
  return Math.round(leastSpriteSide * 2 ** (steps / 2));
}

function glowFill(glow: Glow, side: number): RadialFill {
  const middle = glowMiddle(glow);
  const stops = Array.from({ length: 9 }, (_, k) => ({
    offset: k / 8,
    color: glowColor(glow, middle, k / 8),
  }));
  return { cx: side / 2, cy: side / 2, r: spriteUnit(side), stops };
}
