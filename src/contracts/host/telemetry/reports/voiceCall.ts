import { keepAllowlisted } from '../keepAllowlisted.ts';
import { type Reported, report, shapedBy, variants } from '../reportShape.ts';
import { absent, atLeast0, flag, member, optional, textLike } from '../rules.ts';
import { callSurface, listed, reduceCallFields, speechModel } from './voiceCallFields.ts';

const call = {
  call_id: textLike(
    /^call-[0-9A-Fa-f]{8}-[0-9A-Fa-f]{4}-4[0-9A-Fa-f]{3}-[89ABab][0-9A-Fa-f]{3}-[0-9A-Fa-f]{12}$/,
  ),
  telemetry_version: member(['1']),
  call_surface: callSurface,
};

/** How long each step of connecting took. */
const connectFacts = {
  connect_mint_ms: optional(atLeast0),
  connect_socket_ms: optional(atLeast0),
  connect_session_ms: optional(atLeast0),
  connect_mic_ms: optional(atLeast0),
};
const connectPending = member(['mint', 'socket', 'session', 'mic']);

const endFacts = {
  reason: optional(
    member(['hang_up', 'remote', 'error', 'microphone', 'network_blocked', 'mint', 'signed_out', 'other']),
  ),
  mic_failure: optional(member(['unavailable', 'prompt_unanswered', 'denied', 'lost'])),
  mic_app_state: optional(member(['focused', 'visible', 'hidden'])),
  blocked_reason: optional(member(['proxy', 'firewall', 'certificate', 'unknown'])),
  hang_up_via: optional(member(['button', 'shortcut', 'menu', 'agent', 'window_closed'])),
  mint_code: listed('mint_code'),
  mint_limit: optional(member(['daily'])),
  reconnect_count: optional(atLeast0),
  socket_error_count: optional(atLeast0),
};

type EndFacts = Reported<typeof endFactsShape>;

const agree = ({ reason, ...end }: EndFacts): boolean =>
  (reason === 'microphone' || (end.mic_failure ?? end.mic_app_state) === undefined) &&
  (reason === 'network_blocked' || end.blocked_reason === undefined) &&
  (reason === 'hang_up' || end.hang_up_via === undefined) &&
  (reason === 'mint' || end.mint_code === undefined) &&
  (end.mint_code !== undefined || end.mint_limit === undefined);

const endFactsShape = report(endFacts);

const fault = {
  ...call,
  fault_stage: optional(member(['connecting', 'live', 'reconnecting', 'ending'])),
};
const describedFault = report({
  ...fault,
  fault_class: listed('fault_class'),
  fault_code: listed('fault_code'),
  fault_about: listed('fault_about'),
});

const callEvent = variants('phase', {
  started: report(call),
  connected: report({
    ...call,
    elapsed_ms: atLeast0,
    model: speechModel,
    ...connectFacts,
    connect_pending: absent,
  }),
  connect_stalled: report({
    ...call,
    elapsed_ms: atLeast0,
    ...connectFacts,
    connect_pending: connectPending,
  }),
  usage: report({ ...call, active_ms: atLeast0, sequence: atLeast0 }),
  first_audio: report({ ...call, trigger: member(['call_start', 'user_speech']), ttfa_ms: atLeast0 }),
  ui_opened: report({ ...call, surface: member(['full_menu', 'transcript']) }),
  ended: report(
    {
      ...call,
      outcome: member(['hung_up', 'disconnected', 'failed', 'reset']),
      connected: flag,
      duration_ms: atLeast0,
      elapsed_ms: atLeast0,
      ...endFacts,
      turn_count: optional(atLeast0),
      tool_count: optional(atLeast0),
      ...connectFacts,
    },
    {
      where: (ended) =>
        ended.duration_ms <= ended.elapsed_ms && (ended.connected || ended.duration_ms === 0) && agree(ended),
    },
  ),
  fault: variants('fault_kind', {
    tool: report(fault),
    relay: report(fault),
    mint: report({ ...fault, fault_reason: listed('fault_reason'), fault_http: listed('fault_http') }),
    socket: report({ ...fault, fault_close: listed('fault_close'), fault_clean: optional(flag) }),
    audio_backlog: report({
      ...fault,
      fault_dropped: (value): value is number => atLeast0(value) && value > 0,
    }),
    mic_stall: report(fault),
    protocol: shapedBy((event) => (event.fault_class === undefined ? report(call) : describedFault)),
  }),
});

export type VoiceCallEvent = Reported<typeof callEvent>;

export const voiceCallTelemetry = (event: unknown): VoiceCallEvent | undefined =>
  keepAllowlisted(callEvent, reduceCallFields(event));

/** Why and how a call ended, when its facts agree with each other. */
export function voiceCallEndTelemetryOf(event: unknown): EndFacts | undefined {
  const facts = keepAllowlisted(endFactsShape, reduceCallFields(event));
  return facts && agree(facts) ? facts : undefined;
}
