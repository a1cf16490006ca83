import { clamp } from '../../../../foundation/clamp.ts';
import { eyeSpacing } from '../design/space.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { LidRectangle } from './lid.ts';

/** A straight eye with round ends, in body units. */
export interface EyeLoop {
  side: -1 | 1;
  minor: number;
  major: number;
  /** Direction of its long axis, in degrees from the x axis, clockwise as seen. */
  angle: number;
  /** Distance between both eyes. */
  spacing: number;
}

export interface EyeScales {
  size: number;
  /** The angle by which the eyes look down at rest. `shift` is what each unit of height adds. */
  baseShift: number;
  shift: number;
  spacing: number;
}

const finite = (value: number) => (Number.isFinite(value) ? value : 0);

/** Two straight eyes, as far as their lids are open: a closing eye becomes a dot, then a horizontal stroke. */
export function flatEyeLoops(
  left: LidRectangle,
  right: LidRectangle,
  scales: EyeScales,
): { loops: readonly [EyeLoop, EyeLoop]; shiftY: number } {
  const outward = (left.on ? finite(left.cx) : 0) + (right.on ? finite(right.cx) : 0);
  const wanted = Math.max(0, (eyeSpacing + outward) * scales.spacing);
  const spacing = clamp(Number.isFinite(wanted) ? wanted : eyeSpacing * scales.spacing, 0.05, 1.8);
  const loopOf = ({ width, height, tilt }: LidRectangle, side: -1 | 1): EyeLoop => {
    const [a, b] = [finite(width * scales.size), finite(height * scales.size)];
    return {
      side,
      minor: Math.max(0, Math.min(a, b)),
      major: Math.max(0, Math.max(a, b)),
      angle: side * (finite(tilt) + (a >= b ? 0 : 90)),
      spacing,
    };
  };
  const shiftY = scales.baseShift + ((left.cy + right.cy) / 2) * scales.shift;
  return {
    loops: [loopOf(left, -1), loopOf(right, 1)],
    shiftY: Number.isFinite(shiftY) ? shiftY : scales.baseShift,
  };
}

const capSteps = 9;

export function eyeLoopPoints({ side, minor, major, angle, spacing }: EyeLoop): Loop {
  const radius = minor / 2;
  const straight = (major - minor) / 2;
  const turn = (-angle * Math.PI) / 180;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  return [0, Math.PI].flatMap((end) =>
    Array.from({ length: capSteps + 1 }, (_, k): Vec2 => {
      const around = end - Math.PI / 2 + (k / capSteps) * Math.PI;
      const x = radius * Math.cos(around) + (end === 0 ? straight : -straight);
      const y = radius * Math.sin(around);
      return [(side * spacing) / 2 + cos * x - sin * y, sin * x + cos * y];
    }),
  );
}
