import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { stateAfter } from '../send/sendState.ts';
import { findEchoes } from './echoes.ts';
import { logicalNonceOf } from './nonces.ts';
import { carryOver, type OptimisticSend, type Overlay } from './optimisticSends.ts';
import type { SharedState } from './thread.ts';
import type { ThreadId } from './transcriptKey.ts';

const REMEMBERED_SENDS = 200;

export type ThreadSends = ReturnType<typeof createThreadSends>;

/** The user's own sends that the transcript doesn't show yet. */
export function createThreadSends(id: ThreadId, shared: SharedState) {
  const overlay = new Map<string, OptimisticSend>();
  /**
   * Sends that are in the transcript, perhaps too far back for any read to show, each with the read that retires it.
   */
  const retiring = new Map<string, number>();
  const retired = new Set<string>();

  const tellEchoed = (nonces: readonly string[]) => {
    for (const nonce of nonces) shared.onEchoed({ ...id, nonce });
  };
  const drop = (nonce: string) => {
    overlay.delete(logicalNonceOf(nonce));
    retiring.delete(logicalNonceOf(nonce));
  };
  const retire = (logicalNonce: string) => {
    drop(logicalNonce);
    retired.add(logicalNonce);
    const [oldest] = retired;
    if (retired.size > REMEMBERED_SENDS && oldest !== undefined) retired.delete(oldest);
  };
  const retireEchoed = (entries: readonly TranscriptEntry[]): string[] =>
    findEchoes(overlay, entries).map(({ logicalNonce, send, echoedNonce }) => {
      shared.stagedSources.note(send.entries, echoedNonce, entries);
      retire(logicalNonce);
      return logicalNonce;
    });

  return {
    get overlay(): Overlay {
      return overlay;
    },
    put(send: OptimisticSend) {
      const logical = logicalNonceOf(send.nonce);
      // Its echo may have left the window, and nothing would ever take the row away again.
      if (retired.has(logical)) tellEchoed([logical]);
      else overlay.set(logical, carryOver(overlay.get(logical), send));
    },
    drop,
    /** The row stays until its echo shows. One that is echoed already goes with the next read, which is then owed. */
    confirm(nonce: string, isEchoed: boolean): { isReadOwed: boolean } {
      const logical = logicalNonceOf(nonce);
      const send = overlay.get(logical);
      if (!send) return { isReadOwed: false };
      overlay.set(logical, { ...send, state: stateAfter(send.state, { kind: 'accepted' }) });
      if (isEchoed) retiring.set(logical, shared.readSequence + 1);
      return { isReadOwed: isEchoed };
    },
    /** Takes the sends that the entries hold out of the overlay, and gives their nonces for `tellEchoed`. */
    retireEchoed,
    retireShownBy(readSequence: number, entries: readonly TranscriptEntry[]) {
      const gone = retireEchoed(entries);
      for (const [nonce, firstRead] of retiring)
        if (firstRead <= readSequence) {
          retire(nonce);
          gone.push(nonce);
        }
      tellEchoed(gone);
    },
    tellEchoed,
    forgetAll() {
      overlay.clear();
      retiring.clear();
      retired.clear();
    },
  };
}
