import { clamp } from '../../../../foundation/clamp.ts';
import type { Rotation } from '../geometry/rotation.ts';
import type { Vec3 } from '../geometry/vectors.ts';
import { pumpkinRadius } from './pumpkin.ts';
import { bandAt, radiusTable } from './radiusTable.ts';
import { mostReachAt } from './reaches.ts';

/** A surface point this close to edge-on counts as turned away. */
const facing = 0.02;
const marchLength = 1.1;
const marchSteps = 40;

/** Where the body's surface lies in a direction, both as the viewer sees them. */
export function surfacePoint(rotation: Rotation, [x, y, z]: Vec3): Vec3 {
  const length = Math.hypot(x, y, z) || 1;
  const radius = radiusTowards(rotation, x / length, y / length, z / length) / length;
  return [x * radius, y * radius, z * radius];
}

const radiusTowards = (r: Rotation, x: number, y: number, z: number) =>
  pumpkinRadius(
    r[0] * x + r[3] * y + r[6] * z,
    clamp(r[1] * x + r[4] * y + r[7] * z, -1, 1),
    r[2] * x + r[5] * y + r[8] * z,
  );

/** Whether the surface in a seen direction is in view, and not hidden by a bulge of the body. */
export function isVisible(rotation: Rotation, direction: Vec3): boolean {
  if (direction[2] / Math.hypot(...direction) < facing) return false;
  const { inner, outer } = radiusTable();
  const [x, y, start] = surfacePoint(rotation, direction);
  for (let step = 1; step <= marchSteps; step++) {
    const z = start + 0.01 + (step / marchSteps) * marchLength;
    const distance = Math.sqrt(x * x + y * y + z * z);
    if (distance > marchLength) return true;
    if (distance > outer) {
      if (z >= 0) return true;
      continue;
    }
    if (distance < inner || isWithin(rotation, x, y, z, distance)) return false;
  }
  return true;
}

/** Whether a point, as the viewer sees it, lies in the body; the bounds of its latitude settle most cases. */
function isWithin(rotation: Rotation, x: number, y: number, z: number, distance: number): boolean {
  const { innerBands, outerBands } = radiusTable();
  const height = (rotation[1] * x + rotation[4] * y + rotation[7] * z) / distance;
  const band = bandAt(clamp(height, -1, 1));
  if (distance > (outerBands[band] ?? Infinity)) return false;
  if (distance < (innerBands[band] ?? 0)) return true;
  return distance < radiusTowards(rotation, x / distance, y / distance, z / distance);
}

const searchRadius = 1.05;
const reachMargin = 1.01;
const startOffset = 0.02;
const depthSteps = 32;

/** Whether the body hides a point outside it from the viewer. */
export function rayHitsBody(rotation: Rotation, reaches: Float64Array, [x, y, start]: Vec3): boolean {
  const across = x * x + y * y;
  if (across >= searchRadius * searchRadius) return false;
  if (Math.sqrt(across) > mostReachAt(reaches, Math.atan2(y, x)) * reachMargin) return false;
  const { least, most } = radiusTable();
  const from = start + startOffset;
  for (let step = 0; step <= depthSteps; step++) {
    const z = from + ((searchRadius - from) * step) / depthSteps;
    const distance = Math.sqrt(across + z * z);
    if (distance < least) return true;
    if (distance > most) {
      if (z >= 0) return false;
      continue;
    }
    if (isWithin(rotation, x, y, z, distance)) return true;
  }
  return false;
}
