import type { Vec2 } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';
import { isOval, opennessOf } from './pose.ts';

/** What an eye fills while its lid moves, in the eye plane. */
export interface LidRectangle {
  /** False when nothing of the eye is drawn. */
  on: boolean;
  oval: boolean;
  width: number;
  height: number;
  /** Degrees from the y axis, clockwise as seen. */
  tilt: number;
  cx: number;
  cy: number;
}

const degrees = 180 / Math.PI;

export function lidRectangle(pose: EyePose): LidRectangle {
  const [x, y] = pose.off;
  const tilt = pose.tilt * degrees;
  const openness = opennessOf(pose);
  if (isOval(pose)) {
    const [rx, ry] = pose.oval;
    return { on: true, oval: true, width: 2 * rx, height: 2 * ry * openness, tilt, cx: x, cy: y };
  }
  const [first, last] = [pose.pts[0], pose.pts.at(-1)];
  if (pose.wid <= 0 || !first || !last || pose.pts.length < 2)
    return closedAt(pose.wid > 0 ? pose.off : [0, 0]);
  const [dx, dy] = [last[0] - first[0], last[1] - first[1]];
  return {
    on: true,
    oval: false,
    width: 2 * pose.wid,
    height: (Math.hypot(dx, dy) + 2 * pose.wid) * openness,
    tilt: Math.atan2(dx, dy) * degrees + tilt,
    cx: x + (first[0] + last[0]) / 2,
    cy: y + ((first[1] + last[1]) / 2) * openness,
  };
}

const closedAt = ([cx, cy]: Vec2): LidRectangle => ({
  on: false,
  oval: false,
  width: 0,
  height: 0,
  tilt: 0,
  cx,
  cy,
});
