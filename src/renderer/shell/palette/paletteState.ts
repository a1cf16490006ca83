import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

export const PALETTE_HOTKEY = 'mod+k';

export interface PaletteState {
  /** Null while it is closed. */
  opened: CellView<{ query: string } | null>;
  open(query?: string): void;
  close(): void;
  toggle(): void;
}

/** Outside React, so that opening the palette renders nothing else. */
export function createPaletteState(): PaletteState {
  const opened = createCell<{ query: string } | null>(null, { name: 'palette' });
  return {
    opened,
    open: (query = '') => opened.set({ query }),
    close: () => opened.set(null),
    toggle: () => opened.set(opened.get() ? null : { query: '' }),
  };
}
