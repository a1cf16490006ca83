import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { TranscriptSource } from '../transport/source.ts';
import { createScrollRequestClaim, type ScrollRequestClaim } from './scrollRequests.ts';
import { createTranscriptStore, type TranscriptStore } from './transcriptStore.ts';

/** The row of a send that has just appeared. */
export interface FollowTarget {
  agentId: string;
  nonce: string;
}

export interface TranscriptMembers {
  transcript: TranscriptStore;
  transcriptFollow: ScrollRequestClaim<FollowTarget>;
}

export function createTranscriptModule({
  source,
  clock,
}: Pick<ModuleDeps, 'source' | 'clock'>): ClientModule<TranscriptMembers, RootPorts> {
  const transcript = createTranscriptStore({ source, clock });
  const transcriptFollow = createScrollRequestClaim<FollowTarget>();
  let answering: TranscriptSource = 'gateway';
  const followSource = source.subscribeTranscriptSource((kind) => {
    if (kind === answering) return;
    answering = kind;
    // The other one counts its events in its own way.
    transcript.noteReconnect();
  });
  return {
    members: { transcript, transcriptFollow },
    ports: {
      sourceEvents: { transcript: transcript.ingestEvent },
      noteServerResync: transcript.noteReconnect,
    },
    lifecycle: combineLifecycles(
      { ...transcript, noteWindowFocus: transcript.noteReconnect },
      transcriptFollow,
      followSource.dispose,
    ),
  };
}
