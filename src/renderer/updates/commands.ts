import type { PaletteCommand, UseCommands } from '../client/paletteCommand.ts';
import { createCell } from '../../foundation/resources/cell.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';

/** `UpdateNotices` fills this, since its code loads late. */
export const updateCommands = createCell<readonly PaletteCommand[]>([]);

export const useCommands: UseCommands = () => useStore(updateCommands);
