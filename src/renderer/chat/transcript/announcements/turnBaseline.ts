import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';

export interface TurnObservation {
  agentId: string;
  isRunning: boolean;
  lastMessageId: string | null;
  transcript:
    | { state: 'ready'; sessionId: string; entries: readonly TranscriptEntry[] }
    | { state: 'loading'; sessionId: string };
}

export type TurnAnnouncement = 'started' | 'replied' | 'stopped' | 'finished';

interface Turn {
  sawTurnStart: boolean;
  sessionId: string;
  /** The Bot's newest finished message when the turn was first seen. Undefined until the transcript is there. */
  replyIdBefore: string | null | undefined;
}

export type TurnBaseline = { agentId: string } & (
  | { phase: 'idle' }
  | ({ phase: 'running' | 'settling' | 'stopped' } & Turn)
);

export interface TurnStep {
  baseline: TurnBaseline;
  kind: TurnAnnouncement | null;
}

const isFinishedReply = (entry: TranscriptEntry) => entry.kind === 'send-message' && !entry.streaming;

const replyIdOf = ({ transcript }: TurnObservation) =>
  transcript.state === 'ready' ? (transcript.entries.findLast(isFinishedReply)?.id ?? null) : undefined;

function replyTest(turn: Turn, observation: TurnObservation): 'replied' | 'no-reply' | 'unknown' {
  const replyId = replyIdOf(observation);
  const isComparable =
    turn.sessionId === observation.transcript.sessionId && turn.replyIdBefore !== undefined;
  if (!isComparable || replyId === undefined) return 'unknown';
  // Null after a reset or a roll-back, which is no reply.
  return replyId !== null && replyId !== turn.replyIdBefore ? 'replied' : 'no-reply';
}

const idle = ({ agentId }: TurnObservation, kind: TurnStep['kind'] = null): TurnStep => ({
  baseline: { agentId, phase: 'idle' },
  kind,
});

const begun = (observation: TurnObservation, sawTurnStart: boolean): TurnStep => ({
  baseline: {
    agentId: observation.agentId,
    phase: 'running',
    sawTurnStart,
    sessionId: observation.transcript.sessionId,
    replyIdBefore: replyIdOf(observation),
  },
  kind: sawTurnStart ? 'started' : null,
});

export function stepTurnBaseline(previous: TurnBaseline | undefined, observation: TurnObservation): TurnStep {
  const { agentId, isRunning } = observation;
  if (previous?.agentId !== agentId) return isRunning ? begun(observation, false) : idle(observation);
  if (isRunning && previous.phase !== 'running') return begun(observation, true);
  if (previous.phase === 'idle') return { baseline: previous, kind: null };
  if (!isRunning && replyTest(previous, observation) === 'replied') return idle(observation, 'replied');
  if (previous.phase === 'stopped') return { baseline: previous, kind: null };
  const replyIdBefore =
    previous.replyIdBefore === undefined ? replyIdOf(observation) : previous.replyIdBefore;
  return { baseline: { ...previous, replyIdBefore, phase: isRunning ? 'running' : 'settling' }, kind: null };
}

/** Settles the turn once the grace period for a late reply is over. */
export function settleTurnBaseline(baseline: TurnBaseline, observation: TurnObservation): TurnStep {
  if (baseline.phase !== 'settling') return { baseline, kind: null };
  const outcome = replyTest(baseline, observation);
  if (outcome !== 'no-reply') return idle(observation, outcome === 'replied' ? 'replied' : null);
  return baseline.sawTurnStart
    ? { baseline: { ...baseline, phase: 'stopped' }, kind: 'stopped' }
    : idle(observation, 'finished');
}
