import { clamp } from '../../../../foundation/clamp.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import { pumpkinRadius } from './pumpkin.ts';

const segments = 18;
const sides = 16;
const length = 0.68;
const bend = 1.1;
const subSteps = 32;
const sinkDepth = 0.36;
const tubeRadius = 0.075;
const flare = 0.025;
const flareAngle = 0.5;
const flareLength = 0.12;

let rings: readonly (readonly Vec3[])[] | undefined;

/** The bent stem on top of the radial body, as rings from its root to its tip. */
export function stemRings(): readonly (readonly Vec3[])[] {
  rings ??= buildStem();
  return rings;
}

function buildStem(): Vec3[][] {
  const flareHeight = shoulderHeight();
  return centreLine().map(({ at: [x, y], angle }, index) => {
    const along = index / segments;
    const spread = clamp(1 - (y - (flareHeight + 0.01)) / flareLength, 0, 1);
    const radius = tubeRadius + 0.055 * (1 - along) ** 2 + flare * spread * spread;
    return Array.from({ length: sides }, (_, k): Vec3 => {
      const around = (2 * Math.PI * k) / sides;
      const out = radius * Math.cos(around);
      return [x + out * Math.cos(angle), y - out * Math.sin(angle), radius * Math.sin(around)];
    });
  });
}

function centreLine(): { at: Vec2; angle: number }[] {
  let [x, y] = [0, pumpkinRadius(0, 1, 0) - sinkDepth];
  const line = [{ at: [x, y] as Vec2, angle: 0 }];
  const count = segments * subSteps;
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
