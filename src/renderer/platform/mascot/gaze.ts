import { clamp } from '../../../foundation/clamp.ts';
import type { Gaze } from './engine/gazeMotion.ts';

export type { Gaze };

const gazeSettings = {
  /** Distance of the pointer at which the eyes turn as far as they go, in widths of the mark. */
  reach: 3.2,
  /** Eyes move in steps: a pointer that trembles doesn't make them tremble. */
  steps: 24,
};

type Box = Pick<DOMRectReadOnly, 'left' | 'top' | 'width' | 'height'>;

/** Where a mark looks when it watches the pointer. Nearby moves count for more than distant ones. */
export function gazeAt(mark: Box, pointer: { x: number; y: number }, { reach, steps } = gazeSettings): Gaze {
  const width = Math.max(mark.width, mark.height, 1);
  const turn = (distance: number) => {
    const share = clamp(distance / (width * reach), -1, 1);
    return Math.round(Math.sin((share * Math.PI) / 2) * steps) / steps + 0;
  };
  return {
    x: turn(pointer.x - mark.left - mark.width / 2),
    y: -turn(pointer.y - mark.top - mark.height / 2) + 0,
  };
}

const isSameGaze = (a: Gaze | null, b: Gaze | null) => a === b || (a?.x === b?.x && a?.y === b?.y);

/** Passes on each gaze that differs from the one before. */
export function onlyNewGazes(onGaze: (gaze: Gaze | null) => void): (gaze: Gaze | null) => void {
  let last: Gaze | null = null;
  return (gaze) => {
    if (isSameGaze(gaze, last)) return;
    last = gaze;
    onGaze(gaze);
  };
}
