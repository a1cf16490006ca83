import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import {
  type BoxRecord,
  coordinatorExitedRecord,
  gatewayFailureToTambError,
  reconciliationRecord,
  streamDownRecord,
} from './boxRecords.ts';
import { createStreamDownTracker } from './streamDownTracker.ts';

const parity = {
  kind: 'transcript_store_parity',
  agentId: 'not an id',
  gatewayEntries: 2.4,
  storeEntries: 2,
  matched: 2,
  mismatched: 0,
  missing: 0,
  extra: 0,
  staleTail: 0,
  readReason: 'open',
  painted: true,
} as const;
const hidden = {
  kind: 'transcript_window_rows_hidden',
  agentId: 'bot-1',
  reason: 'delta',
  harness: 'box',
  rowKind: 'message',
  hiddenRows: 1,
  twinIds: 0,
} as const;

test.each<[string, BoxRecord, string, object]>([
  ['equal transcripts', reconciliationRecord(parity), 'info', { agent_id: 'invalid', gateway_entries: 2 }],
  ['one entry too many', reconciliationRecord({ ...parity, extra: 1 }), 'warn', { extra: 1 }],
  ['hidden rows', reconciliationRecord(hidden), 'warn', { hidden_rows: 1 }],
  [
    'a coordinator that ends at once',
    coordinatorExitedRecord({ code: 2, uptimeMs: 40, relaunchSeq: 3 }),
    'error',
    { exit_code_class: 'bootstrap_rejected', relaunch_seq: 3 },
  ],
  [
    'a refused stream',
    streamDownRecord({ reason: 'refused', cause: 'TypeError/ECONNREFUSED', generation: 1 }, 9.6),
    'info',
    { reason: 'refused', errno: 'ECONNREFUSED', cause: 'TypeError/ECONNREFUSED', stream_lifetime_ms: 10 },
  ],
  [
    'a reason that nobody knows',
    streamDownRecord({ reason: 'gremlins', cause: 'secret text', generation: 1 }, undefined),
    'info',
    { reason: 'unknown', cause: 'unknown' },
  ],
])('the log record of %s', (_, record, level, metadata) => {
  expect(record).toMatchObject({ level, metadata });
});

test('a server failure without a status has no registered error', () => {
  expect(gatewayFailureToTambError('http_5xx', {})).toBeUndefined();
});

test('all reports of one outage carry the same id', () => {
  let minted = 0;
  const records: BoxRecord[] = [];
  const tracker = createStreamDownTracker({
    clock: createManualClock(),
    mintReconnectId: () => `outage-${++minted}`,
    windowState: () => ({ focused: true, visible: true }),
    report: (record) => void records.push(record),
  });
  const down = () => {
    tracker.onDown({ reason: 'network', cause: null, generation: 1 });
    return tracker.openReconnectId();
  };
  tracker.onConnected({ generation: 1 });
  expect([down(), down()]).toEqual(['outage-1', 'outage-1']);
  tracker.onConnected({ generation: 1 });
  expect([tracker.openReconnectId(), down()]).toEqual([undefined, 'outage-2']);
  expect(records.map(({ metadata }) => 'reconnect_id' in metadata && metadata.reconnect_id)).toEqual([
    'outage-1',
    undefined,
    'outage-2',
  ]);
});
