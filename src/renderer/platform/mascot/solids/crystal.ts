import type { Vec3 } from '../geometry/vectors.ts';

const cornerRadius = 0.12;
const tipHeight = 1.04;
const shoulderHeight = 0.51;
/** Shrinks the crystal, whose tips would stand out of the box that all bodies share. */
const squeeze = 1 / (tipHeight + cornerRadius);

/** A crystal with two points and six sides, each corner a small ball. */
export function crystalPoints(): Vec3[] {
  const corners: Vec3[] = [[0, tipHeight, 0]];
  for (const y of [shoulderHeight, -shoulderHeight]) {
    for (let side = 0; side < 6; side++) {
      const angle = (side / 6) * 2 * Math.PI;
      corners.push([0.52 * Math.cos(angle), y, 0.52 * Math.sin(angle)]);
    }
  }
  corners.push([0, -tipHeight, 0]);
  return corners.flatMap(ballPoints);
}

function ballPoints([x, y, z]: Vec3): Vec3[] {
  const points: Vec3[] = [];
  for (let row = 0; row <= 8; row++) {
    const polar = (row / 8) * Math.PI;
    const count = row % 8 === 0 ? 1 : 14;
    for (let k = 0; k < count; k++) {
      const around = (k / 14) * 2 * Math.PI;
      const out = cornerRadius * Math.sin(polar);
      points.push([
        x + out * Math.sin(around),
        squeeze * (y + cornerRadius * Math.cos(polar)),
        z + out * Math.cos(around),
      ]);
    }
  }
  return points;
}
