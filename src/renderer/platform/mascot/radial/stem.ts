import { clamp } from '../../../../foundation/clamp.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import { pumpkinRadius } from './pumpkin.ts';

export const stemSegments = 72;
export const stemSides = 48;
const length = 0.68;
const bend = 1.1;
const subSteps = 8;
const sinkDepth = 0.36;
const tubeRadius = 0.075;
const flare = 0.025;
const flareAngle = 0.5;
const flareLength = 0.12;

export const stemMaterials = { side: 1, tip: 2 } as const;

export interface StemMesh {
  /** Rings from the root to the tip, then the tip's middle. */
  vertices: readonly Vec3[];
  /** Four numbers each: three corners and a material. */
  triangles: Uint16Array;
}

let mesh: StemMesh | undefined;

/** The bent stem on top of the radial body. */
export function stemMesh(): StemMesh {
  mesh ??= buildStem();
  return mesh;
}

function buildStem(): StemMesh {
  const line = centreLine();
  const flareHeight = shoulderHeight();
  const vertices = line.flatMap(({ at: [x, y], angle }, index): Vec3[] => {
    const along = index / stemSegments;
    const spread = clamp(1 - (y - (flareHeight + 0.01)) / flareLength, 0, 1);
    const radius = tubeRadius + 0.055 * (1 - along) ** 2 + flare * spread * spread;
    return Array.from({ length: stemSides }, (_, k): Vec3 => {
      const around = (2 * Math.PI * k) / stemSides;
      const out = radius * Math.cos(around);
      return [x + out * Math.cos(angle), y - out * Math.sin(angle), radius * Math.sin(around)];
    });
  });
  const tipMiddle = vertices.length;
  const [tipX, tipY] = line.at(-1)?.at ?? [0, 0];
  vertices.push([tipX, tipY, 0]);

  const triangles: number[] = [];
  const corner = (ring: number, k: number) => ring * stemSides + (k % stemSides);
  for (let ring = 0; ring < stemSegments; ring++) {
    for (let k = 0; k < stemSides; k++) {
      const [here, opposite] = [corner(ring, k), corner(ring + 1, k + 1)];
      triangles.push(here, corner(ring, k + 1), opposite, stemMaterials.side);
      triangles.push(here, opposite, corner(ring + 1, k), stemMaterials.side);
    }
  }
  for (let k = 0; k < stemSides; k++) {
    triangles.push(tipMiddle, corner(stemSegments, k), corner(stemSegments, k + 1), stemMaterials.tip);
  }
  return { vertices, triangles: Uint16Array.from(triangles) };
}

function centreLine(): { at: Vec2; angle: number }[] {
  let [x, y] = [0, pumpkinRadius(0, 1, 0) - sinkDepth];
  const line = [{ at: [x, y] as Vec2, angle: 0 }];
  const count = stemSegments * subSteps;
  for (let step = 0; step < count; step++) {
    const angle = bend * ((step + 0.5) / count) ** 2.2;
    x += (Math.sin(angle) * length) / count;
    y += (Math.cos(angle) * length) / count;
    if ((step + 1) % subSteps === 0) line.push({ at: [x, y], angle: bend * ((step + 1) / count) ** 2.2 });
  }
  return line;
}

/** The highest that the body rises around the stem. */
function shoulderHeight(): number {
  let highest = 0;
  for (let polar = 0; polar <= flareAngle; polar += flareAngle / 16) {
    for (let azimuth = 0; azimuth < 2 * Math.PI; azimuth += Math.PI / 16) {
      const [level, y] = [Math.sin(polar), Math.cos(polar)];
      highest = Math.max(highest, pumpkinRadius(level * Math.cos(azimuth), y, level * Math.sin(azimuth)) * y);
    }
  }
  return highest;
}
