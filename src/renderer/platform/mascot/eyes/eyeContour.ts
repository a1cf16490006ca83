import { contoursOf, type Field } from '../geometry/contours.ts';
import type { Loop } from '../geometry/polygons.ts';
import { mix, smoothStep } from '../geometry/vectors.ts';
import type { EyePose } from '../model.ts';
import { createRecentlyUsed } from '../../../../foundation/recentlyUsed.ts';

const maxLevel = 8;
/** How far a contour at level 0 may stray, in body units. Each further level is for drawings twice as large. */
const baseTolerance = 0.06;
const finestStep = 0.045;
const gridCount = 40;

const recent = createRecentlyUsed<readonly Loop[]>(96);

/** An eye's outline in its own plane, fine enough for a ball of `pixels` radius. Lid, lean and place come later. */
export function eyeContour(pose: EyePose, pixels: number): readonly Loop[] {
  const level = Math.min(maxLevel, Math.max(0, Math.ceil(Math.log2(Math.max(pixels, 1)))));
  const key = [level, pose.wid, pose.oval.join(), pose.ovalMix, pose.pts.join()].join('|');
  return recent(key, () => trace(pose, level));
}

function trace(pose: EyePose, level: number): readonly Loop[] {
  const halfWidth = pose.wid > 0 ? pose.wid : -1;
  const [rx, ry] = pose.oval;
  const ellipse = ellipseMix(pose);
  const hasStroke = halfWidth > 0 && ellipse < 1 && pose.pts.length > 1;
  const reach: [number, number][] = [];
  if (hasStroke) {
    for (const [x, y] of pose.pts) {
      reach.push([x - halfWidth, y - halfWidth], [x + halfWidth, y + halfWidth]);
    }
  }
  if (ellipse > 0) reach.push([-rx, -ry], [rx, ry]);
  const [xs, ys] = [reach.map(([x]) => x), reach.map(([, y]) => y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top];
  if (!(width > 0 && height > 0)) return [];

  const smallest = Math.min(hasStroke ? halfWidth : Infinity, ellipse > 0 ? Math.min(rx, ry) : Infinity);
  const step = Math.max(Math.min(finestStep, smallest / 3), Math.max(width, height) / gridCount);
  const deviation = baseTolerance / 2 ** level;
  return contoursOf(
    eyeField(pose, halfWidth, ellipse),
    {
      x0: left - 2 * step,
      y0: top - 2 * step,
      step,
      nx: Math.ceil(width / step) + 4,
      ny: Math.ceil(height / step) + 4,
    },
    { deviation, edge: Math.sqrt(4 * deviation) },
  );
}

function ellipseMix({ oval: [rx, ry], ovalMix }: EyePose): number {
  if (rx <= 0.00001 || ry <= 0.00001) return 0;
  return ovalMix > 0.0001 ? Math.min(1, ovalMix) : smoothStep(Math.min(rx, ry), 0, 0.08);
}

/** Negative inside the eye. */
function eyeField(pose: EyePose, halfWidth: number, ellipse: number): Field {
  const [rx, ry] = pose.oval;
  const segments = pose.pts.slice(1).map(([x, y], index) => {
    const [ax, ay] = pose.pts[index] ?? [x, y];
    const [dx, dy] = [x - ax, y - ay];
    const squared = dx * dx + dy * dy;
    return { ax, ay, dx, dy, inverse: squared > 0 ? 1 / squared : 0 };
  });

  // Called for thousands of points of each outline, so nothing here creates an object.
  const toStroke = (x: number, y: number) => {
    let least = Infinity;
    for (let index = 0; index < segments.length; index++) {
      const { ax, ay, dx, dy, inverse } = segments[index]!;
      const px = x - ax;
      const py = y - ay;
      const share = Math.min(1, Math.max(0, (px * dx + py * dy) * inverse));
      const qx = px - share * dx;
      const qy = py - share * dy;
      least = Math.min(least, qx * qx + qy * qy);
    }
    return Math.sqrt(least) - halfWidth;
  };
  const toEllipse = (x: number, y: number) => {
    const [ex, ey] = [x / rx, y / ry];
    const scaled = Math.hypot(ex, ey);
    const slope = Math.hypot(ex / rx, ey / ry);
    return slope > 0 ? (scaled * (scaled - 1)) / slope : -Math.min(rx, ry);
  };

  if (ellipse <= 0) return toStroke;
  if (ellipse >= 1 || segments.length === 0) return toEllipse;
  return (x, y) => mix(toStroke(x, y), toEllipse(x, y), ellipse);
}
