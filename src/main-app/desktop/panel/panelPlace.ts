import type { MenuPlan, PanelLayout, ReachSide } from '../../../contracts/bridges/desktopPanel.ts';
import {
  PANEL_GAP,
  PANEL_MARGIN,
  PANEL_MARK_SIZE,
  PANEL_WIDTH,
} from '../../../contracts/bridges/panelMeasures.ts';
import type { Point, Rect } from '../../../desktop-runtime/contract/values.ts';
import { clamp } from '../../../foundation/clamp.ts';

/** Where the mark stands, by its top left corner on the screen, and what room that leaves. */
export interface PanelPlacement extends Point {
  layout: PanelLayout;
}

/** Clear of the desktop's own icons and the ends of its panels. */
const FIRST_INSET = 24;

const right = ({ x, width }: Rect) => x + width;
const bottom = ({ y, height }: Rect) => y + height;

/** If the wanted place is on a screen that is gone, the mark goes to the nearest one. */
export function placeMark(wanted: Point, workAreas: readonly Rect[]): PanelPlacement {
  const area = nearestArea(wanted, workAreas);
  const x = area ? Math.round(clamp(wanted.x, area.x, right(area) - PANEL_MARK_SIZE)) : wanted.x;
  const y = area ? Math.round(clamp(wanted.y, area.y, bottom(area) - PANEL_MARK_SIZE)) : wanted.y;
  const opensLeft = area !== undefined && x + PANEL_WIDTH + PANEL_MARGIN > right(area);
  const room = roomAround({ x, y }, workAreas);
  return {
    x,
    y,
    layout: {
      composerSide: opensLeft ? 'left' : 'right',
      roomAbovePx: Math.floor(room?.above ?? 0),
      roomBelowPx: Math.floor(room?.below ?? 0),
    },
  };
}

export const firstPlace = (workArea: Rect): Point => ({
  x: right(workArea) - PANEL_MARK_SIZE - FIRST_INSET,
  y: bottom(workArea) - PANEL_MARK_SIZE - FIRST_INSET,
});

/** Above the mark if there is room enough, or at least as much as below. */
export function planMenu(
  mark: Point,
  workAreas: readonly Rect[],
  { heightPx, side: forced }: { heightPx: number; side?: ReachSide | undefined },
): MenuPlan {
  if (heightPx === 0) return { side: 'above', maxHeightPx: 0 };
  const { above, below } = roomAround(mark, workAreas) ?? { above: heightPx, below: 0 };
  const side = forced ?? (above >= heightPx || above >= below ? 'above' : 'below');
  return { side, maxHeightPx: Math.floor(Math.min(heightPx, side === 'above' ? above : below)) };
}

function roomAround({ x, y }: Point, workAreas: readonly Rect[]) {
  const area = workAreas.find((one) => x >= one.x && x < right(one) && y >= one.y && y < bottom(one));
  const taken = PANEL_GAP + PANEL_MARGIN;
  return (
    area && {
      above: Math.max(0, y - taken - area.y),
      below: Math.max(0, bottom(area) - taken - (y + PANEL_MARK_SIZE)),
    }
  );
}

function nearestArea({ x, y }: Point, workAreas: readonly Rect[]): Rect | undefined {
  const [midX, midY] = [x + PANEL_MARK_SIZE / 2, y + PANEL_MARK_SIZE / 2];
  const distanceTo = (area: Rect) =>
    Math.hypot(midX - clamp(midX, area.x, right(area)), midY - clamp(midY, area.y, bottom(area)));
  return workAreas.toSorted((one, other) => distanceTo(one) - distanceTo(other))[0];
}
