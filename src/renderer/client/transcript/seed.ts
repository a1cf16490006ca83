import { publishThread } from './publishThread.ts';
import type { TranscriptThread } from './thread.ts';

const canBeSeeded = ({ newest }: TranscriptThread) => !newest.seed && !newest.window.isInstalled;

/** Shows the rows of the last run until the source has answered. */
export async function seedThread(thread: TranscriptThread): Promise<void> {
  const { tails } = thread.shared;
  const { signal } = thread.lifetime;
  if (!tails || !canBeSeeded(thread)) return;
  const record = await tails.seed(thread.id);
  if (!record || signal.aborted || !canBeSeeded(thread)) return;
  thread.newest.showSeed(record);
  publishThread(thread);
}
