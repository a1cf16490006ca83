import { eyeSpacing } from '../design/space.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { EyePair, EyePose } from '../model.ts';
import { isOval, opennessOf, pathValueCount, samplePath } from './pose.ts';
import { circlePointCount, strokeOutline } from './strokeOutline.ts';

export interface EyePlacement {
  /** Size of each eye, as a factor. */
  scale: number;
  /** Distance of the eyes from the middle of the face, as a factor. */
  across: number;
  up: number;
  /** Where the face is turned, in radians. */
  yaw: number;
  pitch: number;
}

/** The drawn outlines of both eyes on a flat face, with y up; an eye that shows nothing has none. */
export const flatEyeOutlines = (eyes: EyePair, placement: EyePlacement): Loop[] =>
  eyes
    .map((pose, index) => outlineOf(pose, index === 0 ? -1 : 1, placement))
    .filter((outline) => outline.length > 2);

function outlineOf(pose: EyePose, side: -1 | 1, { scale, across, up, yaw, pitch }: EyePlacement): Loop {
  const openness = opennessOf(pose);
  const [cos, sin] = [Math.cos(pose.tilt), Math.sin(pose.tilt)];
  const turned = ([x, y]: Vec2): Vec2 => [
    side * scale * (cos * x + sin * y),
    scale * openness * (cos * y - sin * x),
  ];
  const middle: Vec2 = [
    side * (eyeSpacing / 2 + pose.off[0]) * across + Math.sin(yaw),
    pose.off[1] * up - Math.sin(pitch),
  ];
  const place = (point: Vec2): Vec2 => {
    const [x, y] = turned(point);
    return [middle[0] + x, middle[1] + y];
  };

  if (pose.fillRing && pose.fillRing.length >= 3) return pose.fillRing.map(place);
  if (isOval(pose)) {
    const [rx, ry] = pose.oval;
    return Array.from({ length: circlePointCount }, (_, k) => {
      const angle = (k / circlePointCount) * 2 * Math.PI;
      return place([rx * Math.cos(angle), ry * Math.sin(angle)]);
    });
  }
  if (pose.wid <= 0 || pose.pts.length < 2) return [];
  if (pose.path?.length !== pathValueCount) return strokeOutline(pose.pts.map(place), pose.wid * scale);
  const samples = samplePath(pose.path);
  return strokeOutline(
    samples.map(({ at }) => place(at)),
    pose.wid * scale,
    samples.map(({ tangent }) => turned(tangent)),
  );
}
