import type { Handle } from '../../../../foundation/clock.ts';
import type { TextForwardBatcher } from '../../../../foundation/voice-call/forwardBatcher.ts';
import type { SeededNudgeQueue } from '../../../../foundation/voice-call/nudgeQueue.ts';
import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import type { VoiceCallSessionPlan } from '../../../../foundation/voice-call/sessionPlan.ts';
import type { CallerItems } from '../../../../foundation/voice-call/transcriptPlacement.ts';
import type { CallFailure } from './callFailure.ts';
import type { CallTarget } from './callees.ts';
import type { CallHarness } from './callHarness.ts';
import type { JournalLine } from './callJournal.ts';
import type { CallOutbox } from './callOutbox.ts';
import type { CallActivity, CallPhase } from './callPhases.ts';
import type { CallTelemetry } from './callTelemetry.ts';
import type { CallDevices, VoiceLine } from './line/voiceLine.ts';

export type CallTurn = VoiceCallRecord['turns'][number];
export type CallNudge = VoiceCallRecord['nudges'][number];

/** `tool_serve`: something that the caller wanted couldn't be done. `relay`: a task didn't reach the Bot. */
export type CallFault = 'tool_serve' | 'relay';

/** What views see of a call. */
export interface CallSnapshot {
  callId: string;
  agentId: string;
  agentName: string;
  phase: CallPhase;
  /** Null until it first went live. */
  connectedAtMs: number | null;
  isMuted: boolean;
  /** False: the Bot reads what the caller writes, and hears nothing. */
  hasMicrophone: boolean;
  activity: CallActivity;
  fault: CallFault | null;
  failure: CallFailure | null;
  /** The other end has closed the line in the middle of the call. */
  hasBrokenOff: boolean;
  turns: readonly CallTurn[];
  conversationId: string | null;
}

/** The one call of a window. Only the store and its helpers change it, and publish it afterwards. */
export interface VoiceCall extends CallSnapshot {
  readonly target: CallTarget;
  readonly accountSlot: string;
  /** Aborts when the account changes. */
  readonly scope: AbortSignal;
  readonly startedAtMs: number;
  readonly harness: CallHarness;
  readonly outbox: CallOutbox;
  readonly telemetry: CallTelemetry;
  readonly releaseFloor: () => void;
  voice: CallTarget['voice'];
  devices: CallDevices | null;

  turns: CallTurn[];
  callerItems: CallerItems;
  timesCallerSpoke: number;
  toolCalls: VoiceCallRecord['toolCalls'];
  nudges: CallNudge[];

  plan: VoiceCallSessionPlan | null;
  line: VoiceLine | null;
  journal: JournalLine | null;

  /** Rises whenever a line is given up, so that whatever was begun for it is too late. */
  generation: number;
  /** Since the last good line. */
  attempts: number;
  /** Of the whole call. */
  redials: number;
  silentPathRedials: number;
  liveSinceMs: number;
  wait: Handle | null;
  /** For a line that is about to open. */
  dialling: AbortController | null;

  /** The answer that is being given has been heard in part. */
  spokeThisResponse: boolean;
  owesReceipt: boolean;
  owesNews: boolean;
  /** The turn in which the Bot spoke when the news came, and which can't have told it. */
  newsIgnoreTurnId: string | null;

  /** How many turns there were when the Bot offered to put the caller through, by Bot. */
  readonly offeredTransfers: Map<string, number>;
  readonly seeds: SeededNudgeQueue;
  readonly written: TextForwardBatcher;
  readonly forwardedEntryIds: Set<string>;
  /** What the caller has written meanwhile. */
  readonly writtenTexts: string[];
}

export const snapshotOf = (call: VoiceCall): CallSnapshot => ({
  callId: call.callId,
  agentId: call.agentId,
  agentName: call.agentName,
  phase: call.phase,
  connectedAtMs: call.connectedAtMs,
  isMuted: call.isMuted,
  hasMicrophone: call.hasMicrophone,
  activity: call.activity,
  fault: call.fault,
  failure: call.failure,
  hasBrokenOff: call.hasBrokenOff,
  turns: call.turns,
  conversationId: call.conversationId,
});

export const recordOf = (
  call: VoiceCall,
  end?: Pick<VoiceCallRecord, 'endedAtMs' | 'ending'>,
): VoiceCallRecord => ({
  callId: call.callId,
  agentId: call.agentId,
  sessionId: call.target.thread.sessionId,
  startedAtMs: call.connectedAtMs ?? call.startedAtMs,
  turns: call.turns,
  nudges: call.nudges,
  toolCalls: call.toolCalls,
  ...(call.conversationId !== null && { realtimeConversationId: call.conversationId }),
  ...end,
});
