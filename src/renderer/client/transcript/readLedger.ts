import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';

/** Losing a race once or twice is normal. After that the backoff paces the reads. */
const READS_WITHOUT_PAUSE = 3;

interface OwnRead {
  abort: AbortController;
  startedAtMs: number;
  isFromReread: boolean;
}

/** Which reads of a conversation's end are under way, how the last ones went, and whether another has to follow. */
export function createReadLedger() {
  let own: OwnRead | null = null;
  /** Reads that views brought along to open the thread. */
  let brought = 0;
  let isOwed = false;
  /** Reads in a row that came back and left the thread behind. */
  let fruitless = 0;
  let failure: ClientFailure | null = null;

  const abandon = () => {
    own?.abort.abort();
    own = null;
  };

  return {
    get own() {
      return own;
    },
    get isReading() {
      return own !== null || brought > 0;
    },
    get isOwed() {
      return isOwed;
    },
    get failure() {
      return failure;
    },
    get needsPause() {
      return fruitless >= READS_WITHOUT_PAUSE;
    },

    /** A read in flight may have begun too early to know, so another one follows it. */
    owe() {
      isOwed = true;
    },
    waive() {
      isOwed = false;
    },
    /** The reply of the one before doesn't count any more. */
    begin(read: Omit<OwnRead, 'abort'>): AbortSignal {
      abandon();
      isOwed = false;
      own = { ...read, abort: new AbortController() };
      return own.abort.signal;
    },
    end() {
      own = null;
    },
    abandon,
    beginBrought() {
      brought++;
      isOwed = false;
      failure = null;
    },
    endBrought() {
      brought--;
    },

    noteReply(isCovering: boolean) {
      fruitless = isCovering ? 0 : fruitless + 1;
      isOwed ||= !isCovering;
    },
    noteFailure(why: ClientFailure) {
      failure = why;
    },
    /** An error of our own would repeat itself in a tight loop. */
    pause() {
      fruitless = READS_WITHOUT_PAUSE;
    },
    forgetFailure() {
      failure = null;
    },
    forgetPause() {
      fruitless = 0;
    },
  };
}
