import { withoutPaging } from './history.ts';
import { abandonTailRead, settle } from './tailReads.ts';
import { isReading, type TranscriptThread, windowOf } from './thread.ts';

/** Events may have been missed. A thread that somebody follows is read again; any other is parked. */
export function reconnectThread(thread: TranscriptThread, isSourceChanged: boolean): void {
  if (!windowOf(thread).isInstalled && !isReading(thread) && !thread.lastFailure) return;
  // Its reply would be too old, if it comes at all over the connection that was lost.
  abandonTailRead(thread);
  // The other source numbers its entries in its own way.
  if (isSourceChanged) thread.history = withoutPaging(thread.history);
  thread.replica.reconnect();
  thread.isActivityRefreshQueued = true;
  thread.fruitlessReads = 0;
  settle(thread);
}
