import type { Display } from '../../../desktop-runtime/contract/system.ts';
import type { Point, Rect } from '../../../desktop-runtime/contract/values.ts';
import { clamp } from '../../../foundation/clamp.ts';

export const POPOUT_SIZE = { width: 520, height: 720 } as const;
const STEP = 32;

interface Surroundings {
  /** Point at which the user has dropped the chat. */
  at: Point | undefined;
  main: Rect | null;
  popouts: readonly Rect[];
  displays: readonly Display[];
}

/** Where a chat's own window goes: under the pointer, else beside the main window, and never just over another. */
export function placePopout({ at, main, popouts, displays }: Surroundings): Partial<Rect> {
  const wish = at
    ? { x: at.x - POPOUT_SIZE.width / 2, y: at.y - STEP }
    : main && { x: main.x + main.width + STEP, y: main.y };
  const display = displays.find(({ area }) => wish && contains(area, wish)) ?? displays[0];
  if (!wish || !display) return {};
  const { workArea } = display;
  const inside = (start: number, length: number, from: number, room: number) =>
    Math.round(clamp(start, from, from + room - length));
  const place = {
    x: inside(wish.x, POPOUT_SIZE.width, workArea.x, workArea.width),
    y: inside(wish.y, POPOUT_SIZE.height, workArea.y, workArea.height),
  };
  if (at) return place;
  while (popouts.some(({ x, y }) => x === place.x && y === place.y)) {
    place.x -= STEP;
    place.y += STEP;
  }
  return place;
}

const contains = (area: Rect, { x, y }: Point) =>
  x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;
