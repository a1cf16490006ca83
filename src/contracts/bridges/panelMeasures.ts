/** Lengths of the floating panel that host and page must agree on. At rest its window is as large as the mark. */
export const PANEL_MARK_SIZE = 56;
/** The composer's far edge, from the mark's near one. */
export const PANEL_WIDTH = 396;
/** Between the mark and what stands above or below it. */
export const PANEL_GAP = 6;
/** Between anything of the panel and the edge of the screen. */
export const PANEL_MARGIN = 8;
