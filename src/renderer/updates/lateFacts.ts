import { createCell } from '../../foundation/resources/cell.ts';
import type { PaletteCommand } from '../client/paletteCommand.ts';

// What the window's first code knows of updates. `UpdateNotices`, which loads late, sets it.

export const updateCommands = createCell<readonly PaletteCommand[]>([]);

/** This version may not be used any more. */
export const isUpdateRequired = createCell(false);
