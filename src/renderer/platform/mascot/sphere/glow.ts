import { mixColors } from '../design/paint.ts';
import { smoothStep, type Vec2 } from '../geometry/vectors.ts';
import type { Glow, Gradient, SphereDrawing } from '../model.ts';
import { type BallPlace, segmentPath, wholeEllipse } from './segments.ts';

const bodyStops = 12;
const haloStops = 12;
const haloReach = 1.055;
const haloWidth = haloReach - 1;

/** The glow's colour at a share of the way from the centre to the edge; `middle` is where its middle colour lies. */
export function glowColor({ ramp: [core, between, edge] }: Glow, middle: number, offset: number): string {
  return offset < middle
    ? mixColors(core, between, offset / middle)
    : mixColors(between, edge, (offset - middle) / (1 - middle));
}

export const glowMiddle = ({ midT }: Glow) => 0.42 + 0.16 * midT;

/** The light in a ball that shines, and the thin light around it. */
export function sphereGlow(glow: Glow, radii: Vec2, place: BallPlace): NonNullable<SphereDrawing['glow']> {
  const middle = glowMiddle(glow);
  const body: Gradient = {
    transform: overEllipse(radii, place),
    focus: 0,
    stops: Array.from({ length: bodyStops + 1 }, (_, k) => {
      const offset = 1 - (1 - k / bodyStops) ** 2;
      return { offset, color: glowColor(glow, middle, offset), opacity: 1 };
    }),
  };
  if (glow.halo <= 0) return { body, halo: null };

  const outer: Vec2 = [radii[0] * haloReach, radii[1] * haloReach];
  const stops = Array.from({ length: haloStops + 1 }, (_, k) => {
    const out = (haloWidth * k) / haloStops;
    const opacity = Math.min(1, glow.halo * (1 - smoothStep(out, 0, haloWidth)));
    return { offset: (1 + out) / haloReach, color: glow.rim, opacity };
  });
  return {
    body,
    halo: {
      d: segmentPath(wholeEllipse(outer), place) + segmentPath(wholeEllipse(radii), place),
      gradient: { transform: overEllipse(outer, place), focus: 0, stops },
    },
  };
}

/** Lays the unit circle over an ellipse on the ball, turned by an angle as seen. */
export function overEllipse([rx, ry]: Vec2, { x, y, radius }: BallPlace, turn = 0): Gradient['transform'] {
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  const size = Math.abs(radius);
  return [cos * rx * size, -sin * ry * size, sin * rx * size, cos * ry * size, x, y];
}
