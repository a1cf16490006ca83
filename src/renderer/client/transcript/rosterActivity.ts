import { type ActivityRow, newestEntryIdOf } from './activityTracker.ts';
import { refreshThread, settle } from './tailReads.ts';
import { findHeldEntry, isFollowed, type TranscriptThread } from './thread.ts';

/** The roster says that the Bot's conversation has moved on, which its events may not have told. */
export function followMovedAgent(
  thread: TranscriptThread,
  row: ActivityRow,
  isServedByServer: boolean,
): void {
  if (!thread.newest.window.isInstalled) return;
  const isActive = thread.shared.activeAgentId === row.id;
  if (!isActive && !isFollowed(thread)) return park(thread);
  const newestId = newestEntryIdOf(row);
  const isMissing = newestId !== null && !findHeldEntry(thread, newestId);
  // A box streams only the conversation that it is busy with; the server streams them all.
  if (isMissing || (!isActive && !isServedByServer)) refreshThread(thread);
}

function park(thread: TranscriptThread): void {
  const { newest } = thread;
  newest.reads.abandon();
  newest.reads.waive();
  if (!newest.isResyncing) newest.replica.reconnect();
  settle(thread);
}
