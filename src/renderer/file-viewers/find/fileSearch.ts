import type { Cell, CellView } from '../../../foundation/resources/cell.ts';

export interface FileFindState {
  isOpen: boolean;
  query: string;
  /** Counted from 0. */
  current: number;
  total: number;
  /** With each new value the field takes the focus. */
  focusNonce: number;
}

/** What the bar over a file needs to search it. */
export interface FileSearch {
  state: CellView<FileFindState>;
  /** Whether there is a text to search. */
  isReady: CellView<boolean>;
  open(): void;
  /** Returns whether it was open. */
  close(): boolean;
  setQuery(query: string): void;
  step(distance: 1 | -1): void;
}

export const closedFind: FileFindState = { isOpen: false, query: '', current: 0, total: 0, focusNonce: 0 };

/** `search` runs after each change of the state, and writes there what it has found. */
export const findControls = (
  state: Cell<FileFindState>,
  search: () => void,
): Pick<FileSearch, 'open' | 'close' | 'setQuery' | 'step'> => ({
  open: () => state.update((before) => ({ ...before, isOpen: true, focusNonce: before.focusNonce + 1 })),
  close() {
    const { isOpen, focusNonce } = state.get();
    if (!isOpen) return false;
    state.set({ ...closedFind, focusNonce });
    search();
    return true;
  },
  setQuery(query) {
    const before = state.get();
    if (!before.isOpen || before.query === query) return;
    state.set({ ...before, query, current: 0 });
    search();
  },
  step(distance) {
    const { current, total } = state.get();
    if (total === 0) return;
    state.update((before) => ({ ...before, current: (current + distance + total) % total }));
    search();
  },
});
