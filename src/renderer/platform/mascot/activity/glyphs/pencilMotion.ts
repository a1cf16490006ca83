import { mix, smoothStep, type Vec2 } from '../../geometry/vectors.ts';

const lineMs = 1900;
const returnMs = 520;
/** Where a line begins and ends, from the middle. The pencil leans to the right and needs room there. */
const line = { left: -82, right: 22 };
/** Where the pencil writes, below the middle. */
const baseline = 62;
const wiggleHeight = 11;
/** The pencil follows this much of its handwriting through `wiggle`, the rest through its place. */
const followed = 0.15;

export interface PencilPose {
  /** The tip, in design units from the middle. */
  x: number;
  y: number;
  /** Degrees from upright. */
  rotation: number;
  wiggle: number;
}

const handwriting = (x: number) => wiggleHeight * Math.sin(x * 0.29) * (0.75 + 0.25 * Math.sin(x * 0.11 + 1));

function inkAt(share: number): Vec2 {
  const x = mix(line.left, line.right, share);
  return [x, baseline + handwriting(x)];
}

/** The pencil writes a line, lifts and returns. */
export function pencilPose(timeMs: number): PencilPose {
  const time = timeMs % (lineMs + returnMs);
  if (time < lineMs) {
    const [x, y] = inkAt(time / lineMs);
    const wiggle = y - baseline;
    return { x, y: y - followed * wiggle, rotation: 33 + 0.5 * wiggle, wiggle };
  }
  const back = smoothStep((time - lineMs) / returnMs);
  const from = handwriting(line.right);
  const wiggle = mix(from, handwriting(line.left), back);
  return {
    x: mix(line.right, line.left, back),
    y: baseline + (1 - followed) * wiggle - 24 * Math.sin(Math.PI * back),
    rotation: 33 + 0.5 * wiggle,
    wiggle,
  };
}

/** The part of the line that can still be seen: it fades from its start while the pencil returns. */
export function inkTrail(timeMs: number): Vec2[] {
  const time = timeMs % (lineMs + returnMs);
  const end = Math.min(1, time / lineMs);
  const start = smoothStep((time - lineMs) / (returnMs * 0.8));
  const count = Math.ceil((end - start) * 26);
  if (count < 1) return [];
  return Array.from({ length: count + 1 }, (_, k) => inkAt(mix(start, end, k / count)));
}
