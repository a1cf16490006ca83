import type { Cell } from '../../../foundation/resources/cell.ts';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { EMPTY_SHARE, type ShareEntry, type TemplateState } from './templateState.ts';

const isEmpty = ({ saved, versions, deleted }: ShareEntry) => saved.size + versions.size === 0 && !deleted;

function withMarks(state: TemplateState, shareIds: readonly string[]): TemplateState {
  const shares = new Map<string, ShareEntry>();
  for (const shareId of new Set([...state.shares.keys(), ...shareIds])) {
    const deleted = shareIds.includes(shareId) ? 'user-deleted' : null;
    const share: ShareEntry = { ...(state.shares.get(shareId) ?? EMPTY_SHARE), deleted };
    if (!isEmpty(share)) shares.set(shareId, share);
  }
  return { ...state, shares };
}

/** What the user has deleted, kept across starts: such a card never offers its link, not even offline. */
export function createDeletedSet(registry: SliceRegistry, state: Cell<TemplateState>) {
  const slice = createPersistedSlice({
    registry,
    slice: 'deleted-templates',
    parse: (value) => (isStringArray(value) ? value : null),
  });
  return {
    reset: slice.reset,
    dispose: slice.dispose,
    async restore(accountSlot: string | null) {
      const shareIds = await slice.restore(accountSlot);
      if (shareIds) state.update((old) => withMarks(old, shareIds));
    },
    persist() {
      const marked = [...state.get().shares].filter(([, { deleted }]) => deleted === 'user-deleted');
      slice.write(marked.map(([shareId]) => shareId));
    },
  };
}
