import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ExperimentsStore } from '../experiments/experiments.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import { agentSessionIdOf, MULTIPLAYER_GATE } from '../transcript/viewedSession.ts';
import type { CoordinatorSource } from '../transport/source.ts';

/** How opening a conversation ended. `superseded`: the user has gone on to another one. */
export type SelectionOutcome = 'ready' | 'failed' | 'superseded';

/** Opens the chosen conversation in the transcript store, and tells the coordinator which one it is. */
export interface Opener {
  open(agentId: string, selectedSessionId: string): Promise<'ready' | 'failed'>;
  /** Tells a coordinator that has started anew which conversation is open. */
  announce(): void;
  close(): void;
  dispose(): void;
}

export interface OpenerDeps {
  roster: RosterReader;
  experiments: Pick<ExperimentsStore, 'isGateOn'>;
  transcript: Pick<TranscriptStore, 'hydrateFromOpen'>;
  source: Pick<
    CoordinatorSource,
    'openAgentTail' | 'getAgentTranscriptTail' | 'noteMountedAgent' | 'noteTranscriptOpened'
  >;
}

interface Opened {
  agentId: string;
  selectedSessionId: string;
  sessionId: string;
  /** Opened from the saved roster, before the box has answered. If that fails, it is opened again when the box does. */
  isEarly: boolean;
  hasFailed: boolean;
}

/** An expected failure shows in the transcript. */
const report = (error: unknown) => {
  if (!(error instanceof ClientError)) captureError(error, { area: 'selection' });
};

export function createOpener({ roster, experiments, transcript, source }: OpenerDeps): Opener {
  let opened: Opened | null = null;

  const viewedSessionOf = (agentId: string, selectedSessionId: string) =>
    selectedSessionId ||
    (experiments.isGateOn(MULTIPLAYER_GATE) ? agentSessionIdOf(roster.agentNow(agentId)) : '');
  const noteMounted = ({ agentId }: Opened) => source.noteMountedAgent({ id: agentId }).catch(report);
  /** Without it, nobody looks for what a Bot on the server has said meanwhile. */
  const noteOpened = ({ agentId, sessionId }: Opened) =>
    source.noteTranscriptOpened({ id: agentId, ...(sessionId && { sessionId }) }).catch(report);

  const open: Opener['open'] = async (agentId, selectedSessionId) => {
    const sessionId = viewedSessionOf(agentId, selectedSessionId);
    const isEarly = !roster.snapshots.get().hasCompleteRoster;
    const own: Opened = { agentId, selectedSessionId, sessionId, isEarly, hasFailed: false };
    opened = own;
    void noteMounted(own);
    try {
      // Whoever opens a thread hasn't seen the main chat.
      const readTail =
        taskOfSession(sessionId) === null ? source.openAgentTail : source.getAgentTranscriptTail;
      await transcript.hydrateFromOpen(agentId, (read) => readTail(read), { sessionId });
    } catch (error) {
      report(error);
      own.hasFailed = true;
    }
    if (opened === own) void noteOpened(own);
    return own.hasFailed ? 'failed' : 'ready';
  };

  const stopFollowing = roster.snapshots.subscribe(() => {
    if (!opened) return;
    const { agentId, selectedSessionId, sessionId, isEarly, hasFailed } = opened;
    const isRosterNew = isEarly && roster.snapshots.get().hasCompleteRoster;
    if (isRosterNew) opened.isEarly = false;
    const wasTooEarly = isRosterNew && hasFailed;
    const hasOtherSession =
      roster.agentNow(agentId) && viewedSessionOf(agentId, selectedSessionId) !== sessionId;
    if (wasTooEarly || hasOtherSession) void open(agentId, selectedSessionId);
  });

  return {
    open,
    announce() {
      if (opened) void Promise.all([noteMounted(opened), noteOpened(opened)]);
    },
    close() {
      opened = null;
    },
    dispose: stopFollowing,
  };
}
