/**
 * Switches of the engine for processes that mostly wait, and keep little of what passes through them: room for new
 * objects stays as at the start. An engine that starts heeds only the maximum, and a running one only the growth.
 */
export const SMALL_YOUNG_HEAP = {
  atStart: '--max-semi-space-size=1',
  whileRunning: '--semi-space-growth-factor=1',
};
