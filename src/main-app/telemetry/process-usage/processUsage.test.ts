import { spawn } from 'node:child_process';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openAccountsBench } from '../../accounts/testing/accountsBench.ts';
import { createProcessClassifier, type ProcessClass } from './processClasses.ts';
import { type ProcessRow, readProcessTree } from './processList.ts';
import { createSampleReader, processMetricsRequestOf } from './metricsRequest.ts';
import { startProcessUsage } from './startProcessUsage.ts';
import { createUsageAggregator } from './processUsage.ts';

const row = (pid: number, parentPid: number, command: string, cpuMs = 0): ProcessRow => ({
  pid,
  parentPid,
  command,
  cpuMs,
  memoryMb: 100,
});

test('the child processes of this one are found, with their CPU time and memory', async () => {
  const child = spawn(process.execPath, ['-e', 'for (;;);']);
  onTestFinished(() => void child.kill());
  const busy = async () => (await readProcessTree([process.pid]))?.find(({ pid }) => pid === child.pid);
  await vi.waitFor(async () => expect((await busy())?.cpuMs).toBeGreaterThan(50));
  expect(await busy()).toMatchObject({ parentPid: process.pid });
  expect((await busy())?.memoryMb).toBeGreaterThan(10);
});

test('a Bot’s processes don’t count as the app’s own, and unknown ones are looked up only a few times', async () => {
  const readAppMetrics = vi.fn(async () => new Map<number, ProcessClass>([[2, 'renderer']]));
  const classify = createProcessClassifier({
    mainPid: 1,
    readAppMetrics,
    readForeignRoots: () => [5],
  });
  const rows = [
    row(1, 0, 'node-MainThread'),
    row(2, 1, 'chromium'),
    row(3, 1, 'node-MainThread'),
    row(4, 1, 'xdg-open'),
    row(5, 1, 'node-MainThread'),
    row(6, 5, 'node-MainThread'),
  ];
  for (let time = 0; time < 6; time++) await classify(rows);
  expect([...(await classify(rows)).values()]).toEqual([
    'main',
    'renderer',
    'helper',
    'child',
    'child',
    'child',
  ]);
  expect(readAppMetrics).toHaveBeenCalledTimes(3);
});

test('a time window sums up its samples, and is dropped if the computer slept through it', () => {
  const emit = vi.fn();
  const usage = createUsageAggregator({
    schedule: [{ untilMs: 100, windowMs: 30 }],
    maxIntervalMs: 20,
    emit,
  });
  const classes = new Map([[1, 'main' as const]]);
  const look = (atMs: number, cpuMs: number) => usage.record([row(1, 0, 'node', cpuMs)], classes, atMs);
  look(0, 500);
  look(10, 505);
  look(20, 400);
  look(30, 401);
  expect(emit.mock.calls).toEqual([
    [
      {
        kind: 'process_usage',
        processClass: 'main',
        samples: 3,
        processes: 1,
        rssP50MbBucket: 128,
        rssP95MbBucket: 128,
        cpuAvgPermilleBucket: 500,
        cpuP95PermilleBucket: 500,
      },
    ],
  ]);
  look(60, 402);
  look(80, 403);
  expect(emit).toHaveBeenCalledOnce();
  for (let atMs = 100; atMs < 400; atMs += 20) look(atMs, 404);
  // The last window never ends.
  expect(emit).toHaveBeenCalledTimes(2);
});

test('a report names the roles of processes, and never the programs that a user runs', () => {
  const reader = createSampleReader('session');
  const classes = new Map<number, ProcessClass>([[1, 'main']]);
  reader.add([row(1, 0, 'node', 10), row(2, 1, 'diary', 0)], classes, 1000);
  reader.add([row(1, 0, 'node', 60)], classes, 1100);
  const facts = { os: 'linux', osVersion: '6', arch: 'x64', clientVersion: '1', clientId: 'random' };
  const request = processMetricsRequestOf(reader.take(), facts);
  expect(request).toMatchObject({
    sampleStart: 1000n,
    sampleEnd: 1100n,
    numSubsamples: 2,
    sampleSeqno: 1n,
    rows: [{ processName: 'main', sampleCpuTimeMs: 50n }, { processName: 'child' }],
  });
});

test('the service gets a sample every half hour, in the name of the account', async () => {
  const bench = await openAccountsBench();
  onTestFinished(() => bench.close());
  const accounts = bench.start();
  await accounts.auth.loginMivren();
  await accounts.admission.getStatus();
  const clock = createManualClock();
  const { runtime } = createRuntimeDouble();
  const folders = { userData: bench.folder, dataRoot: bench.folder, pages: bench.folder };
  const usage = startProcessUsage({ ...accounts, core: { clock, folders, runtime }, report() {} });
  const calls = await vi.waitFor(
    async () => {
      await clock.advance(60_000);
      const found = await bench.cloud.control.calls({ call: 'ReportTambProcessMetrics' });
      expect(found).toHaveLength(1);
      return found;
    },
    { interval: 20 },
  );
  usage.stop();
  expect(calls[0]).toMatchObject({ account: 'ada@example.test', body: { numSubsamples: 30 } });
});
