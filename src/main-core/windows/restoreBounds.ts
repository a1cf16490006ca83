import type { Rect } from '../../desktop-runtime/contract/values.ts';
import { clamp } from '../../foundation/clamp.ts';
import { fitOnto, TAMB_MIN_WINDOW_SIZE } from './windowSize.ts';
import type { SavedWindowState } from './windowStateFile.ts';

/** This much must show for the user to find the window and take hold of it. */
const SMALLEST_OVERLAP = { width: 100, height: 40 };

export interface WindowPlacement {
  /** Null leaves the position to the system. */
  bounds: Rect | null;
  maximize: boolean;
}

/** Where a window opens, given its last bounds and the displays of this start. */
export function restoreWindowBounds(
  saved: SavedWindowState | null,
  workAreas: readonly Rect[],
): WindowPlacement {
  if (!saved || workAreas.length === 0) return { bounds: null, maximize: false };
  const { normalBounds, isMaximized } = saved;
  const overlaps = workAreas.map((area) => ({
    area,
    width: overlapOf(normalBounds.x, normalBounds.width, area.x, area.width),
    height: overlapOf(normalBounds.y, normalBounds.height, area.y, area.height),
  }));
  const best = overlaps.reduce((found, next) =>
    next.width * next.height > found.width * found.height ? next : found,
  );
  const isUsable =
    best.width >= SMALLEST_OVERLAP.width &&
    best.height >= SMALLEST_OVERLAP.height &&
    best.area.width >= TAMB_MIN_WINDOW_SIZE.width &&
    best.area.height >= TAMB_MIN_WINDOW_SIZE.height;
  if (!isUsable) return { bounds: null, maximize: isMaximized };

  const { area } = best;
  const { width, height } = fitOnto(area, normalBounds);
  const bounds = {
    x: clamp(normalBounds.x, area.x, area.x + area.width - width),
    y: clamp(normalBounds.y, area.y, area.y + area.height - height),
    width,
    height,
  };
  return { bounds, maximize: isMaximized };
}

const overlapOf = (start: number, length: number, otherStart: number, otherLength: number) =>
  Math.max(0, Math.min(start + length, otherStart + otherLength) - Math.max(start, otherStart));
