import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';

/** The transcripts learn from the roster which conversations have moved, and which are gone. */
export function createRosterFeedModule({
  roster,
  transcript,
}: RosterMembers & TranscriptMembers): ClientModule<object> {
  const stop = roster.observeEntries({
    onRowsAccepted: ({ next, isRestored }) => transcript.noteRosterActivity(next, { isRestored }),
    onAgentsDeleted: transcript.forgetAgents,
  });
  return { members: {}, ports: {}, lifecycle: combineLifecycles(stop) };
}
