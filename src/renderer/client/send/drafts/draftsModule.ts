import type { ClientModule, ModuleDeps } from '../../clientModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { AlertMembers } from '../../notices/alert.ts';
import type { NoticesMembers } from '../../notices/noticesModule.ts';
import type { RootPorts } from '../../rootPorts.ts';
import type { RosterMembers } from '../../roster/rosterModule.ts';
import type { TranscriptStore } from '../../transcript/transcriptStore.ts';
import { type AddressedSessionDeps, addressedSessionId } from '../../transcript/viewedSession.ts';
import { createDraftsStore, type DraftsStore } from './draftsStore.ts';
import { agentIdOfSlot } from './slotKeys.ts';
import { createStrandedWords, type StrandedWords } from './strandedWords.ts';

export interface DraftsMembers {
  drafts: DraftsStore;
}

export interface DraftsPorts {
  offerStrandedWords: StrandedWords['offer'];
}

export function createDraftsModule(
  deps: Pick<ModuleDeps, 'registry' | 'clock'> &
    AddressedSessionDeps &
    AlertMembers &
    Pick<NoticesMembers, 'accessLossNotice'> &
    RosterMembers & { transcript: TranscriptStore },
): ClientModule<DraftsMembers, RootPorts & DraftsPorts> {
  const { registry, clock, transcript } = deps;
  const drafts = createDraftsStore({
    registry,
    clock,
    resolveReplySessionId(slotKey, replyToId) {
      const agentId = agentIdOfSlot(slotKey);
      if (agentId === null) return undefined;
      const holding = transcript.findEntrySessionId(agentId, replyToId);
      if (holding !== null) return holding;
      const addressed = transcript
        .snapshotsFor(agentId, { sessionId: addressedSessionId(deps, agentId) })
        .get();
      return addressed.loadState === 'ready' && !addressed.isShowingRestoredTranscript ? null : undefined;
    },
  });
  const entriesFeed: RootPorts['entriesFeed'] = {
    onInvalidated: (gone) => drafts.invalidateReplyTargets(gone.agentId, gone),
    onCompleteBaseline: (whole) => drafts.reconcileReplyTargets(whole.agentId, whole),
    onCleared: (agentId, sessionId) =>
      drafts.reconcileReplyTargets(agentId, { sessionId, presentIds: new Set() }),
    onPublished: (agentId) => drafts.reconcileReplyTargets(agentId),
  };
  const stranded = createStrandedWords({ ...deps, drafts });
  return {
    members: { drafts },
    ports: {
      entriesFeed,
      noteTeamChanged({ kept }) {
        if (!kept) stranded.noteTeamChanged();
      },
      async storeLastWrites() {
        drafts.keepForNewChat();
        drafts.commitTyping();
        await drafts.settled();
      },
      offerStrandedWords: stranded.offer,
    },
    lifecycle: combineLifecycles(drafts, stranded),
  };
}
