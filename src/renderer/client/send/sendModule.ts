import { createListeners } from '../../../foundation/ports/listeners.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { ConnectionMembers, ConnectionPorts } from '../box/connectionModule.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { NoticesPorts } from '../notices/noticesModule.ts';
import { isServerHosted } from '../roster/agentRow.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';
import { createAttachmentCommit } from './commitSendAttachments.ts';
import type { DraftsMembers, DraftsPorts } from './drafts/draftsModule.ts';
import { createSendMeasures, type SendMeasures } from './measures/sendMeasures.ts';
import type { SendResolution } from './outbox.ts';
import type { SendKey } from './outboxTranscript.ts';
import { createSendJournal, type SendJournal } from './sendJournal.ts';

export interface SendMembers extends SendMeasures {
  sendJournal: SendJournal;
  /** How each send has ended, also long after its sender stopped waiting. */
  onSendResolved(listener: (resolved: Pick<SendResolution, 'nonce' | 'outcome'>) => void): () => void;
  onSendUndelivered(listener: (nonce: string) => void): () => void;
  /** Files of a chat have gone to the Bot's store, or to the user's own. */
  onChatFilesStored(listener: (chat: Pick<SendKey, 'agentId' | 'sessionId'>) => void): () => void;
}

export type SendModuleDeps = ModuleDeps &
  ConnectionMembers &
  ConnectionPorts &
  DraftsMembers &
  DraftsPorts &
  NoticesPorts &
  RosterMembers &
  TranscriptMembers;

export function createSendModule(deps: SendModuleDeps): ClientModule<SendMembers, RootPorts> {
  const { source, desktop, registry, clock, reports, connection, roster, transcript, drafts, onNoAccess } =
    deps;
  const isStreamLive = () => connection.snapshots.get().isStreamLive;
  const isOffline = () => {
    const { isOnline, isBoxAsleep } = connection.snapshots.get();
    // The stream of a sleeping box is silent too, and a prompt wakes it.
    const isAsleep = isBoxAsleep || deps.boxHostPhase.snapshots.get() === 'asleep';
    return !isStreamLive() && (!isOnline || !isAsleep);
  };
  const { measures, onResolved, onFilesCommitted, ports, lifecycle } = createSendMeasures({
    ...deps,
    isOffline,
  });
  const resolutions = createListeners<[SendResolution]>();
  const undelivered = createListeners<[nonce: string]>();
  const chatFiles = createListeners<[Pick<SendKey, 'agentId' | 'sessionId'>]>();
  const commit = createAttachmentCommit({
    desktop,
    isStoreRouted: (agentId) => isServerHosted(roster.agentNow(agentId)),
    noteChatUploadCommitted: chatFiles.tell,
  });
  const sendJournal = createSendJournal({
    source,
    registry,
    clock,
    transcript,
    drafts,
    attachments: {
      commit,
      discard(attachments) {
        for (const { stagedPath: path } of attachments)
          reportOutcome('discard-attachment', desktop.discardStagedAttachment({ path }));
      },
    },
    language: () => texts.get().locale,
    isOffline,
    isAgentRunning: (agentId) => roster.agentNow(agentId)?.isRunningTurn === true,
    onNoAccess,
    onWordsReturned: deps.offerStrandedWords,
    onResolved(resolved) {
      onResolved(resolved);
      resolutions.tell(resolved);
    },
    onFilesCommitted,
    onUndelivered: undelivered.tell,
    onRestoreResolution: deps.reconciliation.sendJournalRestoreResolution,
    onQueuedSendEnded: reports.reportClientFailure,
  });

  /** Another window may have gone, or stored something, without a word. */
  const takeUp = () => reportOutcome('send-journal', sendJournal.takeUp());
  let wasLive = isStreamLive();
  const stopFollowingStream = connection.snapshots.subscribe(() => {
    const hasReturned = isStreamLive() && !wasLive;
    wasLive = isStreamLive();
    if (hasReturned) sendJournal.resume();
  });
  const stopFollowingUploads = desktop.subscribe({
    'attachment-commit-progress': sendJournal.noteTransferProgress,
  });

  return {
    members: {
      sendJournal,
      onSendResolved: resolutions.add,
      onSendUndelivered: undelivered.add,
      onChatFilesStored: chatFiles.add,
      ...measures,
    },
    ports: { ...ports, noteEveryFocus: takeUp },
    lifecycle: combineLifecycles(
      { ...sendJournal, connect: sendJournal.resume, noteReconnect: takeUp },
      lifecycle,
      stopFollowingStream,
      stopFollowingUploads,
    ),
  };
}
