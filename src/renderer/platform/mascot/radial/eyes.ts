import { clamp } from '../../../../foundation/clamp.ts';
import { spriteUnit } from '../design/space.ts';
import { clipToConvex } from '../geometry/clipToConvex.ts';
import { convexHull } from '../geometry/hull2d.ts';
import { isInside, type Loop, signedArea } from '../geometry/polygons.ts';
import { type BodyPose, type Rotation, rotate } from '../geometry/rotation.ts';
import { cross3, dot3, normalize3, shortTurn, type Vec2, type Vec3 } from '../geometry/vectors.ts';
import { directionCount, reachAt } from './reaches.ts';
import type { RadialSilhouette } from './silhouette.ts';
import { faceDirection, stanceRotation } from './stance.ts';
import { isVisible, surfacePoint } from './visibility.ts';

const halvings = 12;
const arcStep = 0.05;
/** Eyes stop a little before the outline, so that they never fray it. */
const inset = 0.012;
const leastArea = 0.0004;

/** The directions of the face, as the viewer sees them. */
interface Face {
  front: Vec3;
  up: Vec3;
  side: Vec3;
}

/** Eyes on the radial body, cut where its own bulges hide them. */
export function radialEyes(
  { reaches }: RadialSilhouette,
  pose: BodyPose,
  side: number,
  eyes: readonly Loop[],
): Loop[] {
  const rotation = stanceRotation(pose);
  const unit = spriteUnit(side);
  const place = ([x, y]: Vec2 | Vec3): Vec2 => [side / 2 + unit * x, side / 2 - unit * y];
  const face = faceOf(rotation);
  const hull = insetOutline(reaches, place);
  return eyes.flatMap((eye) => {
    const directions = eye.map((point) => directionOf(face, point));
    const covers = (direction: Vec3) => isOnEye(face, eye, direction);
    const seen = seenPart(rotation, reaches, directions, covers).map(place);
    const clipped = seen.every((point) => isInside(point, hull)) ? seen : clipToConvex(seen, hull);
    return clipped.length > 2 && Math.abs(signedArea(clipped)) > leastArea * unit * unit ? [clipped] : [];
  });
}

function faceOf(rotation: Rotation): Face {
  const side: Vec3 = [1, 0, 0];
  return {
    front: rotate(rotation, faceDirection),
    side: rotate(rotation, side),
    up: rotate(rotation, cross3(faceDirection, side)),
  };
}

/** Distances in the eye's plane are arcs around the face's middle. */
function directionOf({ front, up, side }: Face, [x, y]: Vec2): Vec3 {
  const arc = Math.hypot(x, y);
  const [cos, out] = [Math.cos(arc), arc > 1e-8 ? Math.sin(arc) / arc : 1];
  const along = (axis: 0 | 1 | 2) => cos * front[axis] + out * (x * side[axis] + y * up[axis]);
  return [along(0), along(1), along(2)];
}

function isOnEye({ front, up, side }: Face, eye: Loop, direction: Vec3): boolean {
  const facing = dot3(direction, front);
  if (facing <= 0.02) return false;
  const arc = Math.acos(clamp(facing, -1, 1));
  const sin = Math.sin(arc);
  const out = sin < 1e-8 ? 0 : arc / sin;
  return isInside([out * dot3(direction, side), out * dot3(direction, up)], eye);
}

/** The largest seen piece of an eye, in body units on the screen; it follows the body's outline where that cuts it. */
function seenPart(
  rotation: Rotation,
  reaches: Float64Array,
  eye: readonly Vec3[],
  covers: (direction: Vec3) => boolean,
): Vec2[] {
  const onScreen = (direction: Vec3): Vec2 => {
    const [x, y] = surfacePoint(rotation, direction);
    return [x, y];
  };
  const isSeen = eye.map((direction) => isVisible(rotation, direction));
  const firstHidden = isSeen.indexOf(false);
  if (firstHidden < 0) return eye.map(onScreen);

  const boundary = (hidden: Vec3, seen: Vec3) => {
    let [from, to] = [hidden, seen];
    for (let round = 0; round < halvings; round++) {
      const middle = between(from, to);
      if (isVisible(rotation, middle)) to = middle;
      else from = middle;
    }
    return onScreen(to);
  };

  let best: Vec2[] = [];
  let piece: Vec2[] = [];
  let startAngle = 0;
  for (let step = 1; step <= eye.length; step++) {
    const index = (firstHidden + step) % eye.length;
    const before = (index + eye.length - 1) % eye.length;
    const [from, to] = [eye[before], eye[index]];
    if (!from || !to) continue;
    if (!isSeen[before] && isSeen[index]) {
      const entry = boundary(from, to);
      startAngle = Math.atan2(entry[1], entry[0]);
      piece = [entry];
    }
    if (isSeen[index]) piece.push(onScreen(to));
    if (!isSeen[before] || isSeen[index]) continue;
    const exit = boundary(to, from);
    piece.push(exit, ...alongOutline(reaches, Math.atan2(exit[1], exit[0]), startAngle, covers));
    if (piece.length > 2 && Math.abs(signedArea(piece)) > Math.abs(signedArea(best))) best = piece;
  }
  return best;
}

const between = (a: Vec3, b: Vec3): Vec3 => normalize3([a[0] + b[0], a[1] + b[1], a[2] + b[2]]);

/** The outline between two screen angles, if the eye covers it there. */
function alongOutline(
  reaches: Float64Array,
  from: number,
  to: number,
  covers: (direction: Vec3) => boolean,
): Vec2[] {
  const gap = shortTurn(from, to);
  const middle = from + gap / 2;
  if (!covers([Math.cos(middle), Math.sin(middle), 0])) return [];
  const count = Math.max(2, Math.ceil(Math.abs(gap) / arcStep));
  return Array.from({ length: count - 1 }, (_, k): Vec2 => {
    const angle = from + (gap * (k + 1)) / count;
    const reach = reachAt(reaches, angle);
    return [reach * Math.cos(angle), reach * Math.sin(angle)];
  });
}

const insetOutline = (reaches: Float64Array, place: (point: Vec2) => Vec2) =>
  convexHull(
    Array.from(reaches, (reach, k) => {
      const angle = (k / directionCount) * 2 * Math.PI;
      const kept = Math.max(0.05, reach - inset);
      return place([kept * Math.cos(angle), kept * Math.sin(angle)]);
    }),
  );
