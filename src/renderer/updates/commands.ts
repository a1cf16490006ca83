import type { UseCommands } from '../client/paletteCommand.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { updateCommands } from './lateFacts.ts';

export const useCommands: UseCommands = () => useStore(updateCommands);
