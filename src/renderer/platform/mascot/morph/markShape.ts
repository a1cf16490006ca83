import { bodies } from '../design/bodies.ts';
import { solidOutline } from '../engine/solidRenderer.ts';
import { bodyCenter, sphereGeometry } from '../engine/sphereRenderer.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { MascotAppearance, MascotFrame, PaintedLoops } from '../model.ts';
import { segmentPath, wholeEllipse } from '../sphere/segments.ts';
import { flattenLoops } from '../svg/flattenPath.ts';

/** A body at one instant as flat outlines, in the pixels of its drawing. */
export interface MarkShape {
  center: Vec2;
  radius: number;
  outline: Loop;
  eyes: readonly Loop[];
  painted: readonly PaintedLoops[];
}

export function markShape(frame: MascotFrame, size: number, appearance: MascotAppearance): MarkShape {
  if (bodies[frame.body].silhouette.kind !== 'sphere') {
    const { center, radius, body, eyes, painted = [] } = solidOutline(frame, size, appearance);
    return { center, radius, outline: body[0] ?? [], eyes, painted };
  }
  const shape = { center: bodyCenter(frame, size), radius: (frame.zoom * size) / 2, painted: [] };
  const ball = sphereGeometry(frame, size);
  if (!ball) return { ...shape, outline: [], eyes: [] };
  const { place, radii, eyes } = ball;
  const step = Math.max(0.5, place.radius / 24);
  const flat = (loop: Parameters<typeof segmentPath>[0]) => flattenLoops(segmentPath(loop, place), step);
  return { ...shape, outline: flat(wholeEllipse(radii)).flat(), eyes: eyes.flatMap(flat) };
}
