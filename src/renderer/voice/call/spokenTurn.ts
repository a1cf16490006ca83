import type { CallActivity, CallPhase } from '../../client/speech/calls/callPhases.ts';
import type { CallTurn } from '../../client/speech/calls/callTalk.ts';

export type LiveRevealTarget = { kind: 'stopped' | 'idle' } | { kind: 'live-talking'; turnId: string };

/** The turn whose words come in as they are spoken. */
export function liveRevealTarget(
  phase: CallPhase,
  activity: CallActivity,
  isTranscriptVisible: boolean,
  turns: readonly CallTurn[],
): LiveRevealTarget {
  if ((phase !== 'connecting' && phase !== 'live') || !isTranscriptVisible) return { kind: 'stopped' };
  const speaker = { 'caller-speaking': 'user', 'agent-speaking': 'assistant' }[activity as string];
  const turn = turns.findLast((one) => one.speaker === speaker);
  return turn ? { kind: 'live-talking', turnId: turn.id } : { kind: 'idle' };
}
