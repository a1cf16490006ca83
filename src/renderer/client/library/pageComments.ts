import { parseCanvasDesignSelection } from '../../../contracts/bridges/canvasMessages.ts';
import type { DesignSelection } from '../../../foundation/frames/canvasFrame.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** What the user has written at a place of a page, and not handed to the Bot yet. */
export interface PageComment {
  canvasId: string;
  id: string;
  selection: DesignSelection;
  note: string;
}

function parseComment(stored: unknown): PageComment[] {
  if (!isUnknownRecord(stored)) return [];
  const { canvasId, id, note } = stored;
  const selection = parseCanvasDesignSelection(stored.selection);
  if (!selection || typeof canvasId !== 'string' || typeof id !== 'string' || typeof note !== 'string')
    return [];
  return [{ canvasId, id, selection, note }];
}

export type PageComments = Pick<ReturnType<typeof createPageComments>, 'snapshots' | 'change' | 'onCommit'>;

export function createPageComments(registry: SliceRegistry) {
  const comments = createSharedValue<readonly PageComment[]>({
    registry,
    slice: 'page-comments',
    initial: [],
    parse: (stored) => (Array.isArray(stored) ? stored.flatMap(parseComment) : undefined),
  });
  const ending = createListeners<[]>();
  return {
    ...comments,
    storeLastWrites: ending.tell,
    /** Listeners are told when what is still being typed has to be written. */
    onCommit: ending.add,
  };
}
