import { settle } from './tailReads.ts';
import type { TranscriptThread } from './thread.ts';

/** Events may have been missed. A thread that somebody follows is read again; any other is parked. */
export function reconnectThread(thread: TranscriptThread, isSourceChanged: boolean): void {
  const { newest, older } = thread;
  const { reads } = newest;
  if (!newest.window.isInstalled && !reads.isReading && !reads.failure) return;
  // Its reply would be too old, if it comes at all over the connection that was lost.
  reads.abandon();
  // The other source numbers its entries in its own way.
  if (isSourceChanged) older.endPaging();
  older.forgetFailure();
  newest.replica.reconnect();
  reads.owe();
  reads.forgetPause();
  settle(thread);
}
