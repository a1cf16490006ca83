import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import type { SeededNudgeQueue } from '../../../../foundation/voice-call/nudgeQueue.ts';
import type { VoiceCallSessionPlan } from '../../../../foundation/voice-call/sessionPlan.ts';
import type { CallFailure, CallFault } from './callFailure.ts';
import type { CallTarget } from './callees.ts';
import type { CallHarness } from './callHarness.ts';
import type { JournalLine } from './callJournal.ts';
import type { CallOutbox } from './callOutbox.ts';
import type { CallTalk } from './callTalk.ts';
import type { CallTelemetry } from './callTelemetry.ts';
import type { VoiceLine } from './line/voiceLine.ts';
import type { WrittenTurns } from './writtenTurns.ts';

/** What a call has from its first good line on. */
export interface CallCourse {
  connectedAtMs: number;
  plan: VoiceCallSessionPlan;
  journal: JournalLine;
  redials: {
    ofCall: number;
    sinceLastingLine: number;
    /** Lines that were lost because they had gone silent. */
    ofSilentPath: number;
  };
}

/**
 * Where a call stands.
 *
 *     connecting → live ⇄ reconnecting
 *          └────────┴─────────┴──→ ending → (gone), or failed until it is put away
 *
 * `lineScope` aborts when the line is given up, open or not. Whatever was begun for that line is then too late.
 */
export type CallState =
  | { phase: 'connecting'; lineScope: AbortController }
  | { phase: 'live'; lineScope: AbortController; course: CallCourse; line: VoiceLine; sinceMs: number }
  | { phase: 'reconnecting'; lineScope: AbortController; course: CallCourse }
  /** Without a course, the call never went live. `hasBrokenOff`: the other end has closed the line. */
  | { phase: 'ending'; course: CallCourse | null; hasBrokenOff: boolean }
  | { phase: 'failed'; course: CallCourse | null; failure: CallFailure };

/** What leads from one state to the next. Times are monotonic. */
export type CallStep =
  | { type: 'line-opened'; line: VoiceLine; course: CallCourse; atMs: number }
  /** Also for a line that was dialled and never opened. */
  | { type: 'line-lost'; isSilentPath: boolean; atMs: number }
  | { type: 'redialled' }
  | { type: 'ended'; hasBrokenOff: boolean }
  | { type: 'failed'; failure: CallFailure };

/** A line that lasted this long was a good one: its end doesn't count with those before. */
const LASTING_LINE_MS = 10_000;

type StateOnTheLine = Extract<CallState, { lineScope: AbortController }>;

/** The caller hasn't hung up, though there may be no line just now. */
export const isOnTheLine = (state: CallState): state is StateOnTheLine => 'lineScope' in state;

export const courseOf = (state: CallState): CallCourse | null =>
  state.phase === 'connecting' ? null : state.course;

/** A step that comes too late changes nothing. */
export function nextCallState(state: CallState, step: CallStep): CallState {
  switch (step.type) {
    case 'line-opened': {
      if (state.phase !== 'connecting' && state.phase !== 'reconnecting') return state;
      const { line, course, atMs: sinceMs } = step;
      return { phase: 'live', lineScope: state.lineScope, course, line, sinceMs };
    }
    case 'line-lost': {
      if (state.phase !== 'live' && state.phase !== 'reconnecting') return state;
      const { redials } = state.course;
      const hasLasted = state.phase === 'live' && step.atMs - state.sinceMs > LASTING_LINE_MS;
      const course = {
        ...state.course,
        redials: {
          ...redials,
          sinceLastingLine: hasLasted ? 0 : redials.sinceLastingLine,
          ofSilentPath: redials.ofSilentPath + Number(step.isSilentPath),
        },
      };
      return { phase: 'reconnecting', lineScope: new AbortController(), course };
    }
    case 'redialled': {
      if (state.phase !== 'reconnecting') return state;
      const { redials } = state.course;
      const { ofCall, sinceLastingLine } = redials;
      const counted = { ...redials, ofCall: ofCall + 1, sinceLastingLine: sinceLastingLine + 1 };
      return { ...state, course: { ...state.course, redials: counted } };
    }
    case 'ended':
      if (!isOnTheLine(state)) return state;
      return { phase: 'ending', course: courseOf(state), hasBrokenOff: step.hasBrokenOff };
    case 'failed':
      if (isOnTheLine(state)) return state;
      return { phase: 'failed', course: state.course, failure: step.failure };
    default:
      return unreachable(step);
  }
}

/** The one call of a window. */
export interface VoiceCall extends Readonly<CallTalk> {
  readonly callId: string;
  readonly target: CallTarget;
  readonly accountSlot: string;
  /** Aborts when the account changes. */
  readonly scope: AbortSignal;
  readonly harness: CallHarness;
  readonly outbox: CallOutbox;
  readonly telemetry: CallTelemetry;
  /** News that waits to be told. */
  readonly seeds: SeededNudgeQueue;
  readonly written: WrittenTurns;
  readonly releaseFloor: () => void;

  /** Changed by `takeStep` alone. */
  readonly state: CallState;

  // What the next line takes over.
  voice: CallTarget['voice'];
  isMuted: boolean;
  /** False: the Bot reads what the caller writes, and hears nothing. */
  hasMicrophone: boolean;
  conversationId: string | null;

  // Changed by `toolCalls.ts` alone.
  toolCalls: VoiceCallRecord['toolCalls'];
  fault: CallFault | null;
  /** How many turns there were when the Bot offered to put the caller through, by Bot. */
  readonly offeredTransfers: Map<string, number>;
}

export function takeStep(call: { state: CallState }, step: CallStep): void {
  call.state = nextCallState(call.state, step);
}

/** The line that can be used now. */
export const lineOf = ({ state }: VoiceCall): VoiceLine | null =>
  state.phase === 'live' ? state.line : null;

export const recordOf = (
  call: VoiceCall,
  { connectedAtMs }: CallCourse,
  end?: Pick<VoiceCallRecord, 'endedAtMs' | 'ending'>,
): VoiceCallRecord => ({
  callId: call.callId,
  agentId: call.target.agentId,
  sessionId: call.target.thread.sessionId,
  startedAtMs: connectedAtMs,
  turns: call.turns,
  nudges: call.nudges,
  toolCalls: call.toolCalls,
  ...(call.conversationId !== null && { realtimeConversationId: call.conversationId }),
  ...end,
});
