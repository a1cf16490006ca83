import { canvasPageMessage } from '../../../foundation/frames/canvasFrame.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';

export interface CanvasFindState {
  isOpen: boolean;
  query: string;
  /** The match that the frame was last asked to show. */
  requested: number;
  result: { total: number; current: number } | null;
  /** With each new value the field takes the focus. */
  focusNonce: number;
}

/** The search of a canvas's text. The frame searches, the page has the field. */
export interface CanvasFind {
  state: CellView<CanvasFindState>;
  open(): void;
  /** Returns whether it was open. */
  close(): boolean;
  setQuery(query: string): void;
  step(distance: 1 | -1): void;
  /** Call it when the frame has loaded anew. */
  resend(): void;
  takeResults(results: { query: string; total: number; current: number }): void;
}

const closed: CanvasFindState = { isOpen: false, query: '', requested: 0, result: null, focusNonce: 0 };

export function createCanvasFind(frameRef: {
  readonly current: Pick<ContentFrameHandle, 'post'> | null;
}): CanvasFind {
  const state = createCell(closed, { name: 'canvasFind' });
  const ask = (query: string, current: number) => {
    state.update((before) => ({ ...before, requested: current }));
    frameRef.current?.post({ type: canvasPageMessage('find'), query, current });
  };
  return {
    state,
    open: () => state.update((before) => ({ ...before, isOpen: true, focusNonce: before.focusNonce + 1 })),
    close() {
      const { isOpen, query, focusNonce } = state.get();
      if (!isOpen) return false;
      state.set({ ...closed, focusNonce });
      if (query !== '') ask('', 0);
      return true;
    },
    setQuery(query) {
      const before = state.get();
      if (!before.isOpen || before.query === query) return;
      state.set({ ...before, query, result: null });
      ask(query, 0);
    },
    step(distance) {
      const { query, result } = state.get();
      if (!result || result.total === 0) return;
      const current = (result.current + distance + result.total) % result.total;
      state.update((before) => ({ ...before, result: { ...result, current } }));
      ask(query, current);
    },
    resend() {
      const { isOpen, query, result } = state.get();
      if (isOpen && query !== '') ask(query, result?.current ?? 0);
    },
    takeResults({ query, total, current }) {
      const before = state.get();
      if (before.isOpen && before.query === query) state.set({ ...before, result: { total, current } });
    },
  };
}
