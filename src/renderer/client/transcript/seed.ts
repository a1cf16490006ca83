import { publishThread } from './publishThread.ts';
import { type TranscriptThread, windowOf } from './thread.ts';

const canBeSeeded = (thread: TranscriptThread) => !thread.restoredSeed && !windowOf(thread).isInstalled;

/** Shows the rows of the last run until the source has answered. */
export async function seedThread(thread: TranscriptThread): Promise<void> {
  const { tails } = thread.shared;
  const { signal } = thread.lifetime;
  if (!tails || !canBeSeeded(thread)) return;
  const record = await tails.seed(thread.id);
  if (!record || signal.aborted || !canBeSeeded(thread)) return;
  thread.restoredSeed = record;
  thread.cloudAgentPeerIds ??= record.cloudAgentPeerIds ?? null;
  publishThread(thread);
}
