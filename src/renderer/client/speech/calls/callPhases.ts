export type CallPhase = 'connecting' | 'live' | 'reconnecting' | 'ending' | 'failed';

/** What is heard on the line. */
export type CallActivity = 'quiet' | 'caller-speaking' | 'agent-thinking' | 'agent-speaking';

export type CallEvent =
  | 'caller-speech-started'
  | 'caller-speech-stopped'
  | 'agent-speech-started'
  | 'agent-speech-stopped'
  | 'caller-interrupted'
  | 'response-create'
  | 'protocol-error';

interface CalledBot {
  phase: CallPhase;
  agentId: string;
}

const activities: Partial<Record<CallEvent, CallActivity>> = {
  'caller-speech-started': 'caller-speaking',
  'caller-speech-stopped': 'agent-thinking',
  'agent-speech-started': 'agent-speaking',
  'agent-speech-stopped': 'quiet',
};

const isCallerOnTheLine = (phase: CallPhase | undefined): boolean =>
  phase === 'connecting' || phase === 'live' || phase === 'reconnecting';
const isCallUnderway = (phase: CallPhase | undefined): boolean =>
  isCallerOnTheLine(phase) || phase === 'ending';

/** What follows from the phase of the window's call. Without a call there is no phase. */
export const VoiceCallPhases = {
  isCallerOnTheLine,
  isCallUnderway,
  canHangUp: isCallerOnTheLine,
  /** For the header of a chat: `active` leads to the call that goes on with another Bot. */
  controlPresentation(
    call: CalledBot | null,
    viewed: { agentId: string; canBeCalled: boolean; isGroup: boolean },
  ): 'hidden' | 'idle' | 'active' {
    if (call && isCallUnderway(call.phase)) return call.agentId === viewed.agentId ? 'hidden' : 'active';
    return viewed.canBeCalled && !viewed.isGroup ? 'idle' : 'hidden';
  },
  shouldShowPopover: (call: CalledBot | null, agentId: string): boolean => call?.agentId === agentId,
  activityAfter: (activity: CallActivity, event: CallEvent): CallActivity => activities[event] ?? activity,
};
