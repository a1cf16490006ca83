import { errorClass, type EventTable, failureCode, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const VOICE_CALL_EVENT = 'tamb.voice_call';
export const VOICE_CALL_CONNECT_EVENT = 'tamb.voice_call_connect';
export const VOICE_CALL_FAULT_EVENT = 'tamb.voice_call_fault';
export const VOICE_CALL_DELIVERY_EVENT = 'tamb.voice_call_delivery';
export const VOICE_MEMO_EVENT = 'tamb.voice_memo';

export const voiceEvents = {
  [VOICE_CALL_EVENT]: {
    phase: token,
    call_id: id,
    telemetry_version: token,
    active_ms: number,
    sequence: number,
    trigger: token,
    ttfa_ms: number,
    surface: token,
    outcome: token,
    connected: flag,
    duration_ms: number,
    elapsed_ms: number,
    fault_kind: token,
    fault_stage: token,
    fault_class: token,
    fault_code: token,
    fault_about: token,
    fault_reason: token,
    fault_http: number,
    fault_close: number,
    fault_clean: flag,
  },
  [VOICE_CALL_CONNECT_EVENT]: {
    phase: token,
    call_id: id,
    realtime_conversation_id: id,
    elapsed_ms: number,
    error_class: errorClass,
    close_code: number,
    close_clean: flag,
    socket_open: flag,
    session_created: flag,
    mic_ready: flag,
    beat: number,
  },
  [VOICE_CALL_FAULT_EVENT]: {
    fault: token,
    tool: token,
    call_id: id,
    realtime_conversation_id: id,
    error_class: errorClass,
    failure_code: failureCode,
  },
  [VOICE_CALL_DELIVERY_EVENT]: { settlement: token, carries: token, call_id: id },
  [VOICE_MEMO_EVENT]: {
    phase: token,
    memo_id: id,
    telemetry_version: token,
    attempt: number,
    warmth: token,
    ttfa_ms: number,
    sequence: number,
    action: token,
    outcome: token,
    heard_audio: flag,
    listened_ms: number,
    audio_ms: number,
    elapsed_ms: number,
    fault_kind: token,
  },
} as const satisfies EventTable;
