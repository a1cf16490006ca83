import { findEchoes } from './echoes.ts';
import { logicalNonceOf } from './nonces.ts';
import { carryOver, type OptimisticSend } from './optimisticSends.ts';
import { type TranscriptThread, windowOf } from './thread.ts';

const REMEMBERED_SENDS = 200;

export function putSend(thread: TranscriptThread, send: OptimisticSend): void {
  const logical = logicalNonceOf(send.nonce);
  // Its echo may have left the window, and nothing would ever take the row away again.
  if (thread.retiredSendNonces.has(logical)) thread.shared.onEchoed({ ...thread.id, nonce: logical });
  else thread.overlay.set(logical, carryOver(thread.overlay.get(logical), send));
}

export function dropSend(thread: TranscriptThread, nonce: string): void {
  thread.overlay.delete(logicalNonceOf(nonce));
  thread.retiringSends.delete(logicalNonceOf(nonce));
}

/** The row stays until its echo shows. One that is echoed already goes with the next read at the latest. */
export function confirmSend(thread: TranscriptThread, nonce: string, isEchoed: boolean): void {
  const logical = logicalNonceOf(nonce);
  const send = thread.overlay.get(logical);
  if (!send) return;
  thread.overlay.set(logical, { ...send, status: 'accepted', isUndelivered: false, isResendWithheld: false });
  if (!isEchoed) return;
  thread.retiringSends.set(logical, thread.shared.readSequence + 1);
  thread.isActivityRefreshQueued = true;
}

/** Takes the echoed sends out of the overlay, and gives their nonces. */
export function retireEchoedSends(thread: TranscriptThread): string[] {
  const entries = thread.restoredSeed?.entries ?? windowOf(thread).entries;
  return findEchoes(thread.overlay, entries).map(({ logicalNonce, send, echoedNonce }) => {
    thread.shared.stagedSources.note(send.entries, echoedNonce, entries);
    retire(thread, logicalNonce);
    return logicalNonce;
  });
}

export function retireSendsShownBy(thread: TranscriptThread, readSequence: number): void {
  const retired = retireEchoedSends(thread);
  for (const [nonce, firstRead] of thread.retiringSends)
    if (firstRead <= readSequence) {
      retire(thread, nonce);
      retired.push(nonce);
    }
  for (const nonce of retired) thread.shared.onEchoed({ ...thread.id, nonce });
}

function retire(thread: TranscriptThread, logicalNonce: string): void {
  const { retiredSendNonces: retired } = thread;
  dropSend(thread, logicalNonce);
  retired.add(logicalNonce);
  const [oldest] = retired;
  if (retired.size > REMEMBERED_SENDS && oldest !== undefined) retired.delete(oldest);
}
