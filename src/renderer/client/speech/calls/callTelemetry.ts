import type { Clock } from '../../../../foundation/clock.ts';
import {
  type VoiceCallEvent,
  voiceCallEndTelemetryOf,
} from '../../../../contracts/host/telemetry/reports/voiceCall.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { CallFailure, CallFault, CloseCause } from './callFailure.ts';
import { type ConnectTelemetry, createConnectTelemetry } from './connectTelemetry.ts';

export type CallOutcome = Extract<VoiceCallEvent, { phase: 'ended' }>['outcome'];

type Delivered = Extract<Parameters<Reports['reportClientFailure']>[0], { kind: 'voice_call_delivery' }>;

export interface CallTelemetry {
  /** Called while the first line comes up. */
  reached: ConnectTelemetry['reached'];
  connected(conversationId: string | null): void;
  userSpoke(): void;
  heard(): void;
  fault(of: {
    fault: CallFault;
    tool: string;
    conversationId: string | null;
    error: { errorClass: string; failureCode?: string };
  }): void;
  /** What the call brought from one side to the other: a task, its outcome, a text, or the record of its end. */
  delivery(carries: Delivered['carries'], settlement: Delivered['settlement']): void;
  /** Only the first call counts. */
  finish(of: {
    outcome: CallOutcome;
    failure: CallFailure | null;
    /** What closed a line that never opened. */
    cause?: CloseCause | undefined;
    via?: 'button' | 'agent' | 'window_closed' | undefined;
    turnCount: number;
    toolCount: number;
    reconnectCount: number;
  }): void;
}

const TOOLS = ['send_task', 'end_the_call', 'transfer_the_call'] as const;

function reasonOf(outcome: CallOutcome, failure: CallFailure | null): Record<string, unknown> {
  if (failure?.kind === 'microphone_prompt_unanswered')
    return { reason: 'microphone', mic_failure: 'prompt_unanswered' };
  if (failure?.kind === 'microphone_unavailable') return { reason: 'microphone', mic_failure: 'unavailable' };
  if (failure?.kind === 'usage_limit') return { reason: 'mint', mint_code: 'usage_limit' };
  if (failure?.kind === 'offline') return { reason: 'mint', mint_code: 'offline' };
  if (failure) return { reason: 'error' };
  return { reason: outcome === 'hung_up' ? 'hang_up' : outcome === 'reset' ? 'signed_out' : 'remote' };
}

/** Reports how a call went: times and counts, and never what was said. */
export function createCallTelemetry(deps: {
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
  callId: string;
  accountSlot: string;
}): CallTelemetry {
  const { reports, clock, callId, accountSlot } = deps;
  const startedAt = clock.monotonicNow();
  const call = { call_id: callId, telemetry_version: '1', call_surface: 'chat' } as const;
  const send = (event: VoiceCallEvent) =>
    reports.reportClientFailure({ kind: 'voice_call', accountSlot, event });
  const sinceStart = () => Math.round(clock.monotonicNow() - startedAt);
  let connectedAfterMs: number | null = null;
  let awaited: { trigger: 'call_start' | 'user_speech'; since: number } | null = null;
  let isFinished = false;

  const connecting = createConnectTelemetry({ reports, clock, callId });
  send({ ...call, phase: 'started' });
  return {
    reached: connecting.reached,
    connected(conversationId) {
      connectedAfterMs = sinceStart();
      awaited = { trigger: 'call_start', since: clock.monotonicNow() };
      send({ ...call, phase: 'connected', elapsed_ms: connectedAfterMs });
      connecting.settle(
        'connected',
        conversationId === null ? {} : { realtimeConversationId: conversationId },
      );
    },
    userSpoke() {
      awaited = { trigger: 'user_speech', since: clock.monotonicNow() };
    },
    heard() {
      if (!awaited) return;
      const { trigger, since } = awaited;
      awaited = null;
      send({ ...call, phase: 'first_audio', trigger, ttfa_ms: Math.round(clock.monotonicNow() - since) });
    },
    fault({ fault, tool, conversationId, error }) {
      reports.reportClientFailure({
        kind: 'voice_call_fault',
        fault,
        tool: TOOLS.find((name) => name === tool) ?? 'other',
        callId,
        ...(conversationId !== null && { realtimeConversationId: conversationId }),
        ...error,
      });
    },
    delivery: (carries, settlement) =>
      reports.reportClientFailure({ kind: 'voice_call_delivery', carries, settlement, callId }),
    finish({ outcome, failure, cause, via, turnCount, toolCount, reconnectCount }) {
      if (isFinished) return;
      isFinished = true;
      connecting.settle(!failure ? 'abandoned' : cause ? 'closed' : 'failed', {
        ...(failure && { errorClass: failure.kind }),
        ...(typeof cause?.close === 'number' && { closeCode: cause.close }),
        ...(cause?.isClean !== undefined && { closeClean: cause.isClean }),
      });
      const elapsedMs = sinceStart();
      const facts = voiceCallEndTelemetryOf({
        ...reasonOf(outcome, failure),
        ...(outcome === 'hung_up' && via && { hang_up_via: via }),
        reconnect_count: reconnectCount,
      });
      send({
        ...call,
        phase: 'ended',
        outcome,
        connected: connectedAfterMs !== null,
        duration_ms: connectedAfterMs === null ? 0 : elapsedMs - connectedAfterMs,
        elapsed_ms: elapsedMs,
        turn_count: turnCount,
        tool_count: toolCount,
        ...facts,
      });
    },
  };
}
