import { report } from '../../reportShape.ts';
import {
  atLeast0,
  codeToken,
  flag,
  longPlainToken,
  member,
  nullable,
  optional,
  textOfAtMost,
} from '../../rules.ts';
import { type VoiceCallEvent, voiceCallTelemetry } from '../voiceCall.ts';
import { type VoiceMemoEvent, voiceMemoTelemetry } from '../voiceMemo.ts';

const accountSlot = nullable(textOfAtMost(512));

export const voiceCall = report(
  { accountSlot, event: (value): value is VoiceCallEvent => voiceCallTelemetry(value) !== undefined },
  { exact: true },
);

export const voiceMemo = report(
  { accountSlot, event: (value): value is VoiceMemoEvent => voiceMemoTelemetry(value) !== undefined },
  { exact: true },
);

export const voiceCallConnect = report({
  phase: member(['waiting', 'connected', 'failed', 'closed', 'abandoned']),
  callId: codeToken,
  realtimeConversationId: optional(longPlainToken),
  elapsedMs: atLeast0,
  errorClass: optional(codeToken),
  closeCode: optional(atLeast0),
  closeClean: optional(flag),
  socketOpen: optional(flag),
  sessionCreated: optional(flag),
  micReady: optional(flag),
  beat: optional(atLeast0),
});

export const voiceCallFault = report({
  fault: member(['tool_serve', 'relay']),
  tool: member(['send_task', 'end_the_call', 'transfer_the_call', 'other']),
  callId: codeToken,
  realtimeConversationId: optional(longPlainToken),
  errorClass: codeToken,
  failureCode: optional(codeToken),
});

export const voiceCallDelivery = report({
  settlement: member(['delivered', 'refused', 'unreachable', 'abandoned']),
  carries: member(['task', 'outcome', 'text', 'ending']),
  callId: codeToken,
});
