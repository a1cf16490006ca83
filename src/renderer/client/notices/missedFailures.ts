import type { TurnFailureRecord } from '../../../contracts/coordinator/turnFailureRecord.ts';
import { isServerHosted } from '../roster/agentRow.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { OutboxTranscript, SendKey } from '../send/outboxTranscript.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';

export interface MissedFailuresDeps extends Pick<RosterMembers, 'roster'> {
  transcript: Pick<OutboxTranscript, 'onEchoed'>;
  onMissed(failure: TurnFailureRecord): void;
}

/**
 * The backend tells of a failed turn once, and nobody hears it while the watch is being opened anew. How a Bot's last
 * turn ended is said again, though without a reason. Only this page's own prompts count, so that a failure from before
 * its start doesn't come back.
 */
export function createMissedFailures({ roster, transcript, onMissed }: MissedFailuresDeps) {
  /** Prompts whose turns haven't been seen to end, oldest first. */
  let open: readonly SendKey[] = [];
  const heardTurns = new Set<string>();

  const settle = () => {
    for (const sent of open) {
      const { agentId, sessionId, nonce } = sent;
      const turn = roster.agentNow(agentId)?.lastTurnSettlement;
      if (!turn || logicalNonceOf(turn.clientNonce) !== nonce) continue;
      const at = open.indexOf(sent);
      // Those before it have been overtaken.
      open = open.filter(
        (other, index) => index > at || other.agentId !== agentId || other.sessionId !== sessionId,
      );
      if (turn.outcome !== 'failed' || heardTurns.has(turn.turnId)) continue;
      const { turnId, settledAtMs: failedAtMs } = turn;
      onMissed({ agentId, sessionId, turnId, summary: '', failedAtMs, code: 'unknown' });
    }
  };
  const stops = [
    roster.snapshots.subscribe(settle),
    transcript.onEchoed((sent) => {
      // The box keeps its own trays.
      if (!isServerHosted(roster.agentNow(sent.agentId))) return;
      open = [...open, sent];
      settle();
    }),
  ];

  return {
    noteHeard: ({ turnId }: Pick<TurnFailureRecord, 'turnId'>) => void heardTurns.add(turnId),
    reset() {
      open = [];
      heardTurns.clear();
    },
    dispose() {
      for (const stop of stops) stop();
    },
  };
}
