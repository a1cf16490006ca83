import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { ReliabilityRow, SkevIdentity } from './rows.ts';
import { createSkevReliability, type SkevReliability } from './skevReliability.ts';
import { reportPreviousSessions } from './previousSessions.ts';
import { createMarkerDisk } from './sessionMarkers.ts';

const identity: SkevIdentity = {
  app: 'orvo-bot-desktop',
  appVersion: '1.2.3',
  track: 'nightly',
  platform: 'linux',
  arch: 'x64',
  installId: 'install-1',
};
const HOUR = 60 * 60_000;

let folder: string;
let clock: ReturnType<typeof createManualClock>;
/** What the service has got. Null while it is out of reach. */
let service: ReliabilityRow[] | null;
let whileSending: () => Promise<void>;
const runs: SkevReliability[] = [];
beforeEach(() => {
  whileSending = async () => {};
  folder = mkdtempSync(join(tmpdir(), 'reliability-'));
  clock = createManualClock();
  service = [];
});
afterEach(async () => {
  // Rows that have arrived still have to leave the outbox.
  for (const run of runs.splice(0)) await run.finish();
  rmSync(folder, { recursive: true });
});

/** Without a service, for a start that is cut off. */
function begin() {
  const run = createSkevReliability({
    folder,
    identity,
    startedAtMs: clock.now(),
    readGpuCompositing: () => 'enabled',
    onFailure: (operation, error) => expect.unreachable(`${operation}: ${String(error)}`),
    clock,
  });
  runs.push(run);
  return run;
}
function start() {
  const reliability = begin();
  reliability.sendTo({
    maxRowAgeMs: 17 * HOUR,
    async submitRows(rows) {
      await whileSending();
      if (!service) throw new Error('out of reach');
      service.push(...rows);
    },
  });
  return reliability;
}
const sent = () => service?.map(({ metadata }) => `${metadata.skev_signal} ${metadata.skev_reason}`);
const outbox = () => readFileSync(join(folder, 'outbox.jsonl'), 'utf8');
const markers = () =>
  readdirSync(folder)
    .filter((file) => file.endsWith('.running.json'))
    .map((file) => readFileSync(join(folder, file), 'utf8'))
    .join();

test('rows wait for the service and arrive once, also those of a killed run', async () => {
  service = null;
  const killed = start();
  await vi.waitFor(() => expect(outbox()).toContain('session_start'));
  await vi.waitFor(() => expect(killed.stats().failedRowBatches).toBe(1));
  killed.take({ kind: 'window_gone', reason: 'crashed' }, clock.now());
  killed.take({ kind: 'child_gone', child: 'coordinator' }, clock.now());
  await vi.waitFor(() => expect(outbox()).toContain('child_gone'));
  // Else it would write its marker anew after its end.
  await vi.waitFor(() => expect(markers()).toContain('"childDeaths":{"coordinator":1}'));
  // Else it would still send the crash by itself.
  await vi.waitFor(() => expect(killed.stats().failedRowBatches).toBe(2));
  // The process ended within a write.
  appendFileSync(join(folder, 'outbox.jsonl'), '{"key":"skev","mess');

  service = [];
  const next = start();
  await vi.waitFor(() => expect(sent()).toContain('previous_session window_crash'));
  expect(sent()?.toSorted()).toEqual([
    'child_gone coordinator',
    'previous_session window_crash',
    'session_start none',
    'session_start none',
    'window_gone crashed',
  ]);
  expect(new Set(service.map(({ metadata }) => metadata.skev_row_id)).size).toBe(5);
  const told = service.find(({ metadata }) => metadata.skev_signal === 'previous_session');
  expect(told?.metadata).toMatchObject({
    topChild: 'coordinator',
    childDeathBucket: '1',
    sameVersion: 'true',
  });
  await vi.waitFor(() => expect(outbox()).toBe(''));

  await next.finish();
  next.end();
  service = [];
  start();
  await vi.waitFor(() => expect(sent()).toEqual(['session_start none', 'previous_session clean']));
});

test('failures that repeat are dropped and counted, and all else is kept', async () => {
  const run = begin();
  for (let reloads = 0; reloads < 102; reloads++) {
    run.take({ kind: 'crash_loop', reloads }, clock.now());
    run.take({ kind: 'agent_open', outcome: 'ready', durationMs: reloads }, clock.now());
  }
  await run.finish();
  run.end();
  start();
  await vi.waitFor(() => expect(sent()).toContain('previous_session clean'));
  await vi.waitFor(() => expect(outbox()).toBe(''));
  const kinds = service?.map(({ metadata }) => metadata.skev_signal) ?? [];
  expect(['crash_loop', 'agent_open'].map((kind) => kinds.filter((one) => one === kind).length)).toEqual([
    100, 102,
  ]);
  expect(service?.at(-1)?.metadata.droppedRows).toBe('2');
});

test('an error goes at once, all else with the next batch, and nothing that is too old', async () => {
  const reliability = start();
  await vi.waitFor(() => expect(sent()).toEqual(['session_start none']));
  // Until the outbox is empty, new rows go out at once with the batch before.
  await vi.waitFor(() => expect(outbox()).toBe(''));
  service = [];
  reliability.take({ kind: 'boot', outcome: 'ready', cause: 'none', durationMs: 5 }, clock.now());
  await vi.waitFor(() => expect(outbox()).toContain('"ready"'));
  expect(service).toEqual([]);
  reliability.take({ kind: 'blank_window' }, clock.now());
  await vi.waitFor(() => expect(sent()).toEqual(['boot ready', 'blank_window none']));

  service = [];
  reliability.take({ kind: 'crash_loop', reloads: 3 }, clock.now() - 17 * HOUR - 1);
  await vi.waitFor(() => expect(outbox()).toBe(''));
  reliability.take({ kind: 'crash_loop', reloads: 4 }, clock.now() - 17 * HOUR);
  await vi.waitFor(() => expect(service?.map(({ metadata }) => metadata.reloads)).toEqual(['4']));
});

test('a row that is written while others are on their way isn’t lost', async () => {
  const reliability = start();
  await vi.waitFor(() => expect(sent()).toEqual(['session_start none']));
  whileSending = async () => {
    whileSending = async () => {};
    reliability.take({ kind: 'crash_loop', reloads: 3 }, clock.now());
    await vi.waitFor(() => expect(outbox()).toContain('crash_loop'));
  };
  reliability.take({ kind: 'blank_window' }, clock.now());
  await vi.waitFor(() => expect(sent()?.slice(1)).toEqual(['blank_window none', 'crash_loop none']));
});

test('a session whose report was interrupted is never reported again', async () => {
  const disk = createMarkerDisk(folder, () => {});
  const marker = {
    pid: 1,
    identity,
    startedAtMs: 1,
    heartbeatAtMs: 2,
    quitRequestedAtMs: null,
    bootOutcome: 'ready',
    windowCrashSeen: false,
    mainFaultSeen: false,
    childDeaths: {},
  } as const;
  const sessionId = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`;
  await disk.write({ sessionId: sessionId(1), state: 'settling' }, marker);
  await disk.write({ sessionId: sessionId(2), state: 'running' }, marker);
  await disk.write({ sessionId: sessionId(3), state: 'running' }, { ...marker, pid: 3 });
  // The processes ended within a write.
  for (const digit of [3, 4]) writeFileSync(join(folder, `${sessionId(digit)}.running.json.new`), '{"pid');
  const tell = vi.fn();
  const hasEnded = ({ pid }: { pid: number }) => pid === 1;
  await reportPreviousSessions({ disk, appVersion: '1.2.3', ownSessionId: '', hasEnded, tell });
  expect(tell.mock.calls.map(([, of]) => of.sessionId)).toEqual([sessionId(2)]);
  expect(readdirSync(folder).toSorted()).toEqual(
    ['running.json', 'running.json.new'].map((ending) => `${sessionId(3)}.${ending}`),
  );
});
