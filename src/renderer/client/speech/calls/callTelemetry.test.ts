import { expect, test } from 'vitest';
import { keepAllowlisted } from '../../../../contracts/host/telemetry/keepAllowlisted.ts';
import { clientFailureReport } from '../../../../contracts/host/telemetry/reports/clientFailure.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { type CallTelemetry, createCallTelemetry } from './callTelemetry.ts';

const counts = { turnCount: 0, toolCount: 0, reconnectCount: 0 };
const none = { socketOpen: false, sessionCreated: false, micReady: false };
const all = { socketOpen: true, sessionCreated: true, micReady: true };

const comeUp = (telemetry: CallTelemetry) => {
  telemetry.reached('micReady');
  telemetry.reached('socketOpen');
  telemetry.reached('sessionCreated');
  telemetry.connected('conversation-1');
};
const breakOff = (telemetry: CallTelemetry) => {
  telemetry.reached('socketOpen');
  telemetry.finish({
    ...counts,
    outcome: 'failed',
    failure: { kind: 'realtime_rejected' },
    cause: { kind: 'socket', close: 4403, isClean: true },
  });
};
const offline = (telemetry: CallTelemetry) =>
  telemetry.finish({ ...counts, outcome: 'failed', failure: { kind: 'offline' } });
const hangUp = (telemetry: CallTelemetry) =>
  telemetry.finish({ ...counts, outcome: 'hung_up', failure: null, via: 'button' });

test.each([
  ['comes up', comeUp, { phase: 'connected', realtimeConversationId: 'conversation-1', ...all }],
  [
    'is closed by the service',
    breakOff,
    {
      phase: 'closed',
      errorClass: 'realtime_rejected',
      closeCode: 4403,
      closeClean: true,
      ...none,
      socketOpen: true,
    },
  ],
  ['can’t be had', offline, { phase: 'failed', errorClass: 'offline', ...none }],
  ['is given up by the caller', hangUp, { phase: 'abandoned', ...none }],
])('a line that %s is reported once, after the wait for it', async (_, end, expected) => {
  const clock = createManualClock();
  const connects: object[] = [];
  const reports = {
    reportClientFailure(report: { kind: string }) {
      // The host drops what its list doesn't know.
      expect(keepAllowlisted(clientFailureReport, report)).toEqual(report);
      if (report.kind === 'voice_call_connect') connects.push(report);
    },
  };
  const callId = `call-${crypto.randomUUID()}`;
  const telemetry = createCallTelemetry({ reports, clock, callId, accountSlot: 'ada' });
  await clock.advance(7_000);
  end(telemetry);
  hangUp(telemetry);
  await clock.advance(60_000);
  const about = { kind: 'voice_call_connect', callId };
  expect(connects).toEqual([
    { ...about, phase: 'waiting', beat: 1, elapsedMs: 5_000, ...none },
    { ...about, elapsedMs: 7_000, ...expected },
  ]);
});
