import { createCell } from '../../../foundation/resources/cell.ts';

export const PALETTE_HOTKEY = 'mod+k';

/** Null while it is closed. */
const opened = createCell<{ query: string } | null>(null, { name: 'palette' });

/** Outside React, so that opening the palette renders nothing else, and may come before the shell is there. */
export const palette = {
  opened,
  open: (query = '') => opened.set({ query }),
  close: () => opened.set(null),
  toggle: () => opened.set(opened.get() ? null : { query: '' }),
};
