import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { mergeEntry } from './foldDelta.ts';
import { announceRead } from './installRead.ts';
import { entriesFrom } from './placeEvent.ts';
import { publishThread } from './publishThread.ts';
import { findHeldEntry, tailRequestOf, type TranscriptThread } from './thread.ts';

/** Reads one entry again and puts it in its place. A failure here doesn't count as one of the conversation. */
export async function rereadEntry(thread: TranscriptThread, entryId: string): Promise<void> {
  const { id, shared } = thread;
  const { signal } = thread.lifetime;
  const before = thread.newest.window.isInstalled ? findHeldEntry(thread, entryId) : undefined;
  if (before?.seq === undefined) return;
  const readSequence = ++shared.readSequence;
  const page = await shared.source
    .getAgentTranscriptTail(
      { ...tailRequestOf(id, 1), beforeSeq: before.seq + 1 },
      { demand: 'background', signal },
    )
    .catch((error: unknown) => {
      if (!(error instanceof ClientError)) throw error;
    });
  if (!page || signal.aborted) return;

  const entry = entriesFrom(page.entries).find((read) => read.id === entryId);
  const held = findHeldEntry(thread, entryId);
  const isChanged =
    entry !== undefined &&
    held !== undefined &&
    // An event that came meanwhile may be newer than the reply.
    (mergeEntry(held, entry) === held || (held === before && patchEntry(thread, held, entry)));
  publishThread(thread);
  announceRead(thread, { kind: 'entry', readSequence, entries: entry ? [entry] : [], isChanged });
}

function patchEntry(
  { newest, older }: TranscriptThread,
  held: TranscriptEntry,
  entry: TranscriptEntry,
): boolean {
  const delta = { type: 'updated', entry } as const;
  return newest.window.entries.includes(held) ? newest.patch(delta) : older.fold(delta) !== undefined;
}
