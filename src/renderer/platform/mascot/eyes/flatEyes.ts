import type { Body } from '../design/bodies.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { BodyPose } from '../geometry/rotation.ts';
import type { EyePair, EyePose } from '../model.ts';
import type { FlatEyes } from '../solids/eyesOnSolids.ts';
import { eyeLoopPoints, flatEyeLoops } from './eyeLoops.ts';
import { flatEyeOutlines } from './eyeOutlines.ts';
import { lidRectangle } from './lid.ts';

/** A flat face turns less than a round one: its eyes run ahead, so that a glance reads the same. */
const lead = 0.34;
const radians = Math.PI / 180;

/** The two eyes as they lie on a body that isn't the ball. */
export function flatEyes(eyes: EyePair, { face, silhouette }: Body, pose: BodyPose): FlatEyes {
  const isFlat = silhouette.kind === 'solid' && !roundKinds.has(silhouette.solid.kind);
  const ahead = (angle: number) =>
    isFlat ? lead * Math.sin(angle * radians) * Math.max(0, Math.cos(angle * radians)) : 0;
  const [across, down] = [ahead(pose.yaw), -ahead(pose.pitch)];
  const [left, right] = eyes;
  if (isUpright(left) && isUpright(right)) {
    const { loops, shiftY } = flatEyeLoops(lidRectangle(left), lidRectangle(right), {
      size: face.scale,
      baseShift: Math.asin(down),
      shift: -face.scale,
      spacing: face.scale,
    });
    return { loops: loops.map((loop) => moved(eyeLoopPoints(loop), across, face.lift)), shiftY };
  }
  const placement = {
    scale: face.scale,
    across: face.scale,
    up: face.scale,
    yaw: Math.asin(across),
    pitch: 0,
  };
  const outlines = flatEyeOutlines(eyes, placement);
  return { loops: outlines.map((loop) => moved(loop, 0, face.lift)), shiftY: Math.asin(down) };
}

const roundKinds = new Set(['revolve', 'pill', 'crystal']);

const moved = (loop: Loop, dx: number, dy: number): Loop => loop.map(([x, y]) => [x + dx, y + dy]);

/** A plain upright eye closes like a lid; any other flattens as it is. */
function isUpright({ pts, path, wid, fillRing }: EyePose): boolean {
  const [first, last] = [pts[0], pts.at(-1)];
  if (fillRing || !path || !first || !last || wid <= 0) return false;
  const [dx, dy] = [last[0] - first[0], last[1] - first[1]];
  if (Math.abs(dy) <= Math.abs(dx)) return false;
  const bend = (k: number) =>
    Math.abs(dx * ((path[2 * k + 1] ?? 0) - first[1]) - dy * ((path[2 * k] ?? 0) - first[0]));
  return Math.max(bend(1), bend(2), bend(3), bend(4), bend(5)) < 0.001;
}
