/**
 * For processes that mostly wait, and keep little of what passes through them: room for new objects stays as at the
 * start. The engine takes this switch on its command line and, unlike a maximum, also later.
 */
export const SMALL_YOUNG_HEAP = '--semi-space-growth-factor=1';
