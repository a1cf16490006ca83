import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { LEAST_CHAT_WIDTH } from '../../client/ui-state/columnWidths.ts';
import { isSidebarShownCollapsed, type SidebarLayout } from '../../client/ui-state/sidebarMode.ts';
import { captureError } from '../../platform/errorReports.ts';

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
export const isAbout = (width: number, other: number): boolean => Math.abs(width - other) <= TOLERANCE_PX;

/**
 * Expanding widens a window that is too narrow for it; collapsing gives that back, unless the user has resized since.
 * In one that can't grow, a maximized one above all, the info pane makes room.
 */
export function createSidebarToggle({
  resizeWidthBy,
  whenWidthIs,
  canResize,
  clock,
}: {
  /** Answers by how much the window has changed. */
  resizeWidthBy(deltaWidth: number): Promise<number>;
  /** Resolves once the page has been laid out in a window of this width. */
  whenWidthIs(width: number, signal: AbortSignal): Promise<void>;
  canResize: boolean;
  clock: Clock;
}): (press: TogglePress) => Promise<void> {
  const deadline = createDeadlinePolicy({
    name: 'sidebar-window-growth',
    timeoutMs: GROWTH_TIMEOUT_MS,
    clock,
  });
  let growth: { grewBy: number; windowWidthAfter: number } | null = null;
  let isBusy = false;

  /** `null` when nobody knows whether the window has changed. */
  const resize = async (by: number) => {
    try {
      return await deadline.run(() => resizeWidthBy(by));
    } catch (error) {
      captureError(error, { area: 'sidebar-toggle', level: 'warning' });
      return null;
    }
  };
  /** The page learns of its new width after the window has it. A press until then would count with the old one. */
  const settle = (width: number) =>
    deadline
      .run((signal) => whenWidthIs(width, signal))
      .catch((error: unknown) => {
        if (!(error instanceof DeadlineExceededError)) throw error;
      });

  const expand = async ({ layout, windowWidth, paneWidth, setLayout }: TogglePress) => {
    const expanded = { ...layout, isCollapsed: false };
    const missing = layout.expandedWidth + LEAST_CHAT_WIDTH + paneWidth - windowWidth;
    const grewBy = canResize && missing > 0 ? await resize(Math.ceil(missing)) : 0;
    if (grewBy === 0 && !isSidebarShownCollapsed(expanded, windowWidth)) setLayout(expanded);
    if (!grewBy) return;
    growth = { grewBy, windowWidthAfter: windowWidth + grewBy };
    setLayout(expanded);
    await settle(growth.windowWidthAfter);
  };

  const collapse = async ({ layout, windowWidth, setLayout }: TogglePress) => {
    const grewBy = growth && isAbout(growth.windowWidthAfter, windowWidth) ? growth.grewBy : 0;
    growth = null;
    setLayout({ ...layout, isCollapsed: true });
    if (grewBy === 0) return;
    const resizedBy = await resize(-grewBy);
    if (resizedBy) await settle(windowWidth + resizedBy);
  };

  return async (press) => {
    if (isBusy) return;
    isBusy = true;
    try {
      await (isSidebarShownCollapsed(press.layout, press.windowWidth) ? expand(press) : collapse(press));
    } finally {
      isBusy = false;
    }
  };
}
