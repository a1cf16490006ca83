import { expect, test, vi } from 'vitest';
import type { CodeCacheRead } from '../contracts/boot/stages.ts';
import { hearEdgeFailures } from '../foundation/errors/testing/hearEdgeFailures.ts';
import { createManualClock } from '../foundation/timing/testing/manualClock.ts';
import { reportRequestWatchOutage } from './telemetry/daemonReports.ts';
import { reportMainCodeCache } from './reportMainCodeCache.ts';

test.each<[CodeCacheRead, string[], number]>([
  [{ kind: 'hit' }, [], 0],
  [{ kind: 'absent' }, [], 1],
  [{ kind: 'rejected' }, ['code-cache-read rejected'], 1],
  [{ kind: 'failed', errorClass: 'Error' }, ['code-cache-read Error'], 1],
])('what is reported and written after compiled code was read as %j', async (read, reports, writes) => {
  const reported = hearEdgeFailures('startup');
  const clock = createManualClock();
  const full = Object.assign(new Error('full'), { code: 'ENOSPC' });
  const persist = vi.fn(() => Promise.reject(new Error('not written', { cause: full })));
  reportMainCodeCache({ read, persist }, '/data', clock);
  await clock.advance(9999);
  expect([reported, persist.mock.calls]).toEqual([reports, []]);
  await clock.advance(1);
  expect(persist.mock.calls).toEqual(Array.from({ length: writes }, () => ['/data/code-cache']));
  expect(reported.slice(reports.length)).toEqual(writes ? ['code-cache-write ENOSPC'] : []);
});

test.each([
  [299_999, 'info'],
  [300_000, 'warn'],
])('an outage of %s ms is worth the level %s', (durationMs, level) => {
  const report = vi.fn();
  const counts = { attempts: 3, dialMs: 1, channelMissingMs: 0, ends: { 'network-change': 2 } };
  const outage = { machineId: '', firstCause: 'stall', lastCause: 'error', durationMs, ...counts };
  reportRequestWatchOutage(outage, report);
  const fields = {
    phase: 'watch_outage',
    machine_id: undefined,
    outage_ms: durationMs,
    network_change_ends: 2,
  };
  expect(report).toHaveBeenCalledWith(level, expect.objectContaining(fields));
});
