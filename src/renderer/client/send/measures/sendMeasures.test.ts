import { expect, test, vi } from 'vitest';
import { keepAllowlisted } from '../../../../contracts/host/telemetry/keepAllowlisted.ts';
import { turnClientOutcomeReport } from '../../../../contracts/host/telemetry/reports/sending.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { MeasuredSend } from './openMeasures.ts';
import { createSendMeasures } from './sendMeasures.ts';

test('the report of a refused prompt says why, in a form that the host lets through', () => {
  const reportTurnClientOutcome = vi.fn();
  const reports = { reportTurnClientOutcome, reportTurnClientStart() {} } as unknown as Reports;
  const clock = createManualClock();
  const { measures, onResolved } = createSendMeasures({ reports, clock, isOffline: () => false });
  const send = { nonce: 'n-1', agentId: 'bot', isFork: false, enterEpochMs: 1, enterPerfMs: 0 };
  measures.turnOutcome.begin(send as MeasuredSend);
  onResolved({
    nonce: 'n-1',
    outcome: 'failed',
    failure: { code: 'send/message-too-long', boundary: 'host', retry: null },
    registryCode: 'TAMB-E0402',
  });
  const [report] = reportTurnClientOutcome.mock.calls[0]!;
  expect(keepAllowlisted(turnClientOutcomeReport, report)).toMatchObject({
    outcome: 'error',
    errorType: 'send',
    errorCode: 'send.message-too-long',
    errorDomain: 'send',
    errorRetryable: false,
    registryCode: 'TAMB-E0402',
  });
});
