import type { VoiceCallUsageRefusal } from '../../../../foundation/voice-call/sessionPlan.ts';
import type { DeviceProblem } from '../../../platform/audio/deviceProblem.ts';

/** Why a call didn't come about, or broke off. */
export type CallFailure =
  | {
      kind:
        | 'realtime_connection_failed'
        | 'realtime_rejected'
        | 'realtime_not_configured'
        | 'offline'
        | 'microphone_prompt_unanswered';
    }
  | { kind: 'microphone_unavailable'; problem: DeviceProblem; detail: string }
  | { kind: 'unknown_failure'; detail: string }
  | {
      kind: 'usage_limit';
      detail: string;
      refusal: VoiceCallUsageRefusal;
      /** `start`: there was no call yet. */
      stage: 'start' | 'call';
      readAtMs: number;
    };

/** `tool_serve`: something that the caller wanted couldn't be done. `relay`: a task didn't reach the Bot. */
export type CallFault = 'tool_serve' | 'relay';

/** What ended a line, in more detail than the user needs. */
export interface CloseCause {
  kind: 'socket';
  /** `heartbeat`: nothing came any more. */
  close: number | 'heartbeat';
  isClean?: boolean;
}

export interface CloseRecord {
  reason: 'hang_up' | 'remote' | 'error';
  /** Whether another line may go on with the conversation. */
  recoverable: boolean;
  closeCode?: number;
  /** The Bot was in the middle of an answer. */
  brokeAnswer?: boolean;
  failure?: CallFailure;
  cause?: CloseCause;
}
