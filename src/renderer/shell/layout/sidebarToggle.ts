import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import {
  isSidebarShownCollapsed,
  LEAST_CHAT_WIDTH,
  type SidebarLayout,
} from '../../client/ui-state/sidebarMode.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';

export interface TogglePress {
  layout: SidebarLayout;
  windowWidth: number;
  /** 0 while the info pane is closed. */
  paneWidth: number;
  setLayout(layout: SidebarLayout): void;
}

const GROWTH_TIMEOUT_MS = 2_000;
/** Widths are rounded on a zoomed page. */
const TOLERANCE_PX = 2;

/** Expanding widens a window that is too narrow for it; collapsing gives that back, unless the user has resized since. */
export function createSidebarToggle({
  resizeWidthBy,
  canResize,
  clock,
}: {
  resizeWidthBy(deltaWidth: number): Promise<number>;
  canResize: boolean;
  clock: Clock;
}): (press: TogglePress) => Promise<void> {
  const deadline = createDeadlinePolicy({
    name: 'sidebar-window-growth',
    timeoutMs: GROWTH_TIMEOUT_MS,
    clock,
  });
  let growth: { grewBy: number; windowWidthAfter: number } | null = null;
  let isResizing = false;

  const grow = async (by: number) => {
    isResizing = true;
    try {
      return await deadline.run(() => resizeWidthBy(by));
    } catch (error) {
      captureError(error, { area: 'sidebar-toggle', level: 'warning' });
      return 0;
    } finally {
      isResizing = false;
    }
  };

  const expand = async ({ layout, windowWidth, paneWidth, setLayout }: TogglePress) => {
    const expanded = { ...layout, isCollapsed: false };
    const missing = layout.expandedWidth + LEAST_CHAT_WIDTH + paneWidth - windowWidth;
    if (!canResize) {
      if (isSidebarShownCollapsed(expanded, windowWidth)) return;
    } else if (missing > 0) {
      const grewBy = await grow(Math.ceil(missing));
      if (grewBy === 0) return;
      growth = { grewBy, windowWidthAfter: windowWidth + grewBy };
    }
    setLayout(expanded);
  };

  const collapse = ({ layout, windowWidth, setLayout }: TogglePress) => {
    if (growth && Math.abs(growth.windowWidthAfter - windowWidth) <= TOLERANCE_PX)
      reportOutcome('sidebar-toggle', resizeWidthBy(-growth.grewBy));
    growth = null;
    setLayout({ ...layout, isCollapsed: true });
  };

  return async (press) => {
    if (isResizing) return;
    if (isSidebarShownCollapsed(press.layout, press.windowWidth)) await expand(press);
    else collapse(press);
  };
}
