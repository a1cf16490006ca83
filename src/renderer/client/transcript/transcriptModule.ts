import { isOneOf } from '../../../foundation/validate/records.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { ENTRY_KINDS } from '../../../contracts/host/telemetry/reports/transcripts.ts';
import { createListeners, type Listeners } from '../../../foundation/ports/listeners.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { THREADS_GATE } from '../activity/threadMarks.ts';
import type { ConnectionPorts } from '../box/connectionModule.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { TeamMembers } from '../team/teamModule.ts';
import type { TranscriptSource } from '../transport/source.ts';
import { createScrollRequestClaim, type ScrollRequestClaim } from './scrollRequests.ts';
import type { OlderPageReport } from './transcriptReports.ts';
import { createTranscriptStore, type TranscriptStore } from './transcriptStore.ts';

/** The row of a send that has just appeared. */
export interface FollowTarget {
  kind: 'send';
  nonce: string;
}

export interface TranscriptMembers {
  transcript: TranscriptStore;
  transcriptFollow: ScrollRequestClaim<FollowTarget>;
  /** Hears of each older page that was asked for. */
  olderPageReads: Pick<Listeners<[OlderPageReport]>, 'add'>;
}

export function createTranscriptModule({
  source,
  clock,
  registry,
  desktop,
  reconciliation,
  featureGateSnapshot,
  roster,
}: ModuleDeps &
  ConnectionPorts &
  Pick<TeamMembers, 'featureGateSnapshot'> &
  Pick<RosterMembers, 'roster'>): ClientModule<TranscriptMembers, RootPorts> {
  const report = (finding: ArgsOf<'reportReconciliation'>) =>
    reportOutcome('transcript', desktop.reportReconciliation(finding));
  const olderPageReads = createListeners<[OlderPageReport]>();
  let answering: TranscriptSource = 'gateway';
  const threadOffer = deriveCell([featureGateSnapshot.snapshots, roster.snapshots], () => {
    const { gates } = featureGateSnapshot.snapshots.get();
    const groups = roster.snapshots.get().agents.rows.filter(({ isGroup }) => isGroup);
    // Until the gates are known, nothing moves from one chat to another. In a set, the roster's order, which changes
    // with each message, doesn't count.
    return { isOn: !gates || gates[THREADS_GATE] === true, groupIds: new Set(groups.map(({ id }) => id)) };
  });
  const transcript = createTranscriptStore({
    source,
    clock,
    registry,
    isServerTranscriptSource: () => answering === 'server',
    offersThreads(agentId) {
      const { isOn, groupIds } = threadOffer.snapshots.get();
      return isOn && !groupIds.has(agentId);
    },
    resyncHooks: reconciliation.transcriptResyncHooks,
    onWindowRowsHidden: (agentId, { rowKind, ...hidden }) =>
      report({
        ...hidden,
        kind: 'transcript_window_rows_hidden',
        agentId,
        rowKind: isOneOf(ENTRY_KINDS, rowKind) ? rowKind : 'other',
      }),
    onOlderPageRead: olderPageReads.tell,
  });
  const transcriptFollow = createScrollRequestClaim<FollowTarget>();
  const followSource = source.subscribeTranscriptSource((kind) => {
    if (kind === answering) return;
    answering = kind;
    transcript.noteReconnect(undefined, { sourceChanged: true });
  });
  const followThreadOffer = threadOffer.snapshots.subscribe(transcript.noteThreadsOffered);
  const catchUp = () => transcript.noteReconnect();
  return {
    members: { transcript, transcriptFollow, olderPageReads },
    ports: {
      sourceEvents: { transcript: transcript.ingestEvent },
      noteServerResync: catchUp,
      healFailedReads: transcript.healFailedReads,
    },
    lifecycle: combineLifecycles(
      { ...transcript, noteReconnect: catchUp, noteWindowFocus: catchUp },
      transcriptFollow,
      followSource.dispose,
      followThreadOffer,
      threadOffer,
    ),
  };
}
