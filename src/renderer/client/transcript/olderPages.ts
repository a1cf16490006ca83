import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { TranscriptDelta } from './foldDelta.ts';
import {
  emptyHistory,
  historyOf,
  type OlderEdge,
  patchHistory,
  type TranscriptHistory,
  withoutPaging,
} from './history.ts';
import { entryMeantBy } from './window.ts';

interface PageOnItsWay {
  done: Promise<void>;
  /** Changes that arrived meanwhile for entries that only the page can hold. */
  missed: TranscriptDelta[];
}

/** Entries with a smaller sequence number may have changed while events were lost. */
export interface Doubt {
  readonly beforeSeq: number;
  /** Why they couldn't be read again yet. */
  readonly failure: ClientFailure | null;
}

export type OlderPages = ReturnType<typeof createOlderPages>;

/** What a thread holds from before its window, and the page that is on its way. */
export function createOlderPages() {
  let history = emptyHistory;
  let onItsWay: PageOnItsWay | null = null;
  let hasFailed = false;
  let landed = 0;
  let discarded = 0;
  let doubt: Doubt | null = null;
  /** Changes that arrived while a page is read again, which may not know of them. */
  let heardMeanwhile: TranscriptDelta[] | null = null;

  return {
    get history() {
      return history;
    },
    get loading() {
      return onItsWay?.done ?? null;
    },
    get hasFailed() {
      return hasFailed;
    },
    get landed() {
      return landed;
    },
    get discarded() {
      return discarded;
    },
    get doubt() {
      return doubt;
    },
    get isConfirming() {
      return heardMeanwhile !== null;
    },

    replace(next: TranscriptHistory) {
      history = next;
      if (next.entries.length === 0) doubt = null;
    },
    /** Goes on from another end than before, so an earlier failure no longer matters. */
    restart(next: TranscriptHistory) {
      history = next;
      hasFailed = false;
      doubt = null;
    },
    /** The source can't give what is older. */
    endPaging() {
      history = withoutPaging(history);
      hasFailed = false;
      doubt = null;
    },
    /** Gives the entry that it held. */
    fold(delta: TranscriptDelta): TranscriptEntry | undefined {
      const held = entryMeantBy(delta, history.entries);
      heardMeanwhile?.push(delta);
      if (held) history = patchHistory(history, delta);
      else onItsWay?.missed.push(delta);
      return held;
    },

    begin(page: PageOnItsWay) {
      onItsWay = page;
    },
    end() {
      onItsWay = null;
    },
    land(entries: readonly TranscriptEntry[], edge: OlderEdge) {
      history = historyOf(entries.concat(history.entries), edge);
      hasFailed = false;
      landed++;
    },
    noteFailure() {
      hasFailed = true;
    },
    /** A reader at the top then gets another try without asking. */
    forgetFailure() {
      hasFailed = false;
      if (doubt) doubt = { ...doubt, failure: null };
    },
    noteDiscarded() {
      discarded++;
    },

    doubtBefore(beforeSeq: number | null) {
      doubt = beforeSeq === null ? null : { beforeSeq, failure: null };
    },
    noteUnconfirmed(failure: ClientFailure) {
      if (doubt) doubt = { ...doubt, failure };
    },
    beginConfirming: (): readonly TranscriptDelta[] => (heardMeanwhile = []),
    endConfirming() {
      heardMeanwhile = null;
    },
  };
}
