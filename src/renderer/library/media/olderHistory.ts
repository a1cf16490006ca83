import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

/** `held`: a page couldn't be loaded, and is tried again only when the user asks. */
export type OlderHistory = 'more' | 'held' | 'none';

export const olderHistoryOf = (transcript: {
  hasOlder: boolean;
  isOlderPageFailed: boolean;
}): OlderHistory => {
  if (!transcript.hasOlder) return 'none';
  return transcript.isOlderPageFailed ? 'held' : 'more';
};

/** Older pages of a conversation. */
export interface OlderPages {
  state(): OlderHistory;
  /** Waits for a page that is on its way already. */
  load(): Promise<void>;
}

const PAGES_AT_A_TIME = 10;

/**
 * Loads older pages while the end of a list is in view, and no more than ten until it comes into view again: an open
 * library never walks the whole history by itself. The user can pull ten more.
 */
export function createOlderHistoryPager({ state, load }: OlderPages) {
  let isInView = false;
  let loaded = 0;
  let pulls = 0;
  let isRunning = false;
  let running = Promise.resolve();
  /** The end is in view, and the rest is loaded only when the user asks. */
  const isPaused = createCell(false);

  const mayLoad = (): boolean => {
    if (pulls === 0) return isInView && loaded < PAGES_AT_A_TIME && state() === 'more';
    pulls = state() === 'none' ? 0 : pulls - 1;
    return state() !== 'none';
  };
  async function loadPages(): Promise<void> {
    isRunning = true;
    isPaused.set(false);
    try {
      while (mayLoad()) {
        loaded++;
        await load();
      }
      isPaused.set(isInView && state() !== 'none');
    } finally {
      isRunning = false;
    }
  }
  const run = (): Promise<void> => {
    if (!isRunning) running = loadPages();
    return running;
  };

  return {
    isPaused: isPaused as CellView<boolean>,
    noteInView(isNowInView: boolean): void {
      if (isNowInView && !isInView) loaded = 0;
      isInView = isNowInView;
      void run();
    },
    pullMore(): Promise<void> {
      pulls = PAGES_AT_A_TIME;
      return run();
    },
    stop(): void {
      isInView = false;
      pulls = 0;
    },
  };
}
