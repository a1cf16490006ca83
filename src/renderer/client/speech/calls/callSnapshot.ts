import type { CallFailure, CallFault } from './callFailure.ts';
import type { CallActivity } from './callPhases.ts';
import { courseOf, type VoiceCall } from './callState.ts';
import type { CallTurn } from './callTalk.ts';

interface SeenCall {
  callId: string;
  agentId: string;
  agentName: string;
  /** Null if it never went live. */
  connectedAtMs: number | null;
}

export type OngoingCall = SeenCall & {
  isMuted: boolean;
  /** False: the Bot reads what the caller writes, and hears nothing. */
  hasMicrophone: boolean;
  activity: CallActivity;
  fault: CallFault | null;
  turns: readonly CallTurn[];
  conversationId: string | null;
} & (
    | { phase: 'connecting' | 'live' | 'reconnecting' }
    /** `hasBrokenOff`: the other end has closed the line in the middle of the call. */
    | { phase: 'ending'; hasBrokenOff: boolean }
  );

export type FailedCall = SeenCall & { phase: 'failed'; failure: CallFailure };

/** What views see of a call. */
export type CallSnapshot = OngoingCall | FailedCall;

export function snapshotOf(call: VoiceCall): CallSnapshot {
  const { callId, target, state } = call;
  const { agentId, agentName } = target;
  const seen = { callId, agentId, agentName, connectedAtMs: courseOf(state)?.connectedAtMs ?? null };
  if (state.phase === 'failed') return { ...seen, phase: state.phase, failure: state.failure };
  const { isMuted, hasMicrophone, activity, fault, turns, conversationId } = call;
  const ongoing = { ...seen, isMuted, hasMicrophone, activity, fault, turns, conversationId };
  return state.phase === 'ending'
    ? { ...ongoing, phase: state.phase, hasBrokenOff: state.hasBrokenOff }
    : { ...ongoing, phase: state.phase };
}
