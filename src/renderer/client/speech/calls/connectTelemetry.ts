import type { Clock } from '../../../../foundation/clock.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { Reports } from '../../telemetry/reports.ts';

/** What a line needs before it can be used. They may come in any order. */
export type ConnectStep = 'socketOpen' | 'sessionCreated' | 'micReady';

type Connect = Extract<Parameters<Reports['reportClientFailure']>[0], { kind: 'voice_call_connect' }>;

export interface ConnectTelemetry {
  reached(step: ConnectStep): void;
  /** Only the first call counts. */
  settle(
    phase: Exclude<Connect['phase'], 'waiting'>,
    facts: Pick<Connect, 'realtimeConversationId' | 'errorClass' | 'closeCode' | 'closeClean'>,
  ): void;
}

/** A caller who has waited so long has noticed it. */
const STILL_WAITING_MS = 5_000;

/** Reports whether a call's first line came up, how far it got, and that it takes long while it does. */
export function createConnectTelemetry(deps: {
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
  callId: string;
}): ConnectTelemetry {
  const { reports, clock, callId } = deps;
  const startedAt = clock.monotonicNow();
  const steps = { socketOpen: false, sessionCreated: false, micReady: false };
  const send = (report: Partial<Connect> & Pick<Connect, 'phase'>) => {
    const elapsedMs = Math.round(clock.monotonicNow() - startedAt);
    reports.reportClientFailure({ kind: 'voice_call_connect', callId, elapsedMs, ...steps, ...report });
  };
  let beat = 0;
  let isSettled = false;
  const waiting = createPollingPolicy({
    name: 'voice-call-connect-report',
    intervalMs: STILL_WAITING_MS,
    leading: false,
    clock,
  }).start(async () => send({ phase: 'waiting', beat: ++beat }));
  return {
    reached(step) {
      steps[step] = true;
    },
    settle(phase, facts) {
      if (isSettled) return;
      isSettled = true;
      waiting.dispose();
      send({ phase, ...facts });
    },
  };
}
