/** Of a window that has never stood anywhere. */
export const DEFAULT_WINDOW_SIZE = { width: 1280, height: 832 } as const;

/** Below this, the app's columns no longer fit. */
export const TAMB_MIN_WINDOW_SIZE = { width: 480, height: 400 } as const;
