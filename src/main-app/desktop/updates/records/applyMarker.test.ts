import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createUpdateApplyMarker, type UpdateApplyRecord } from './applyMarker.ts';
import { decideUpdateApplySettlement } from './applySettlement.ts';

const target = { mechanism: 'appimage', targetVersion: '2.0.0', fromVersion: '1.0.0' } as const;

function markerFile() {
  const folder = mkdtempSync(join(tmpdir(), 'marker-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'update-apply.json');
}

test('the next start reads how far an update got', async () => {
  const path = markerFile();
  const clock = createManualClock();
  const marker = createUpdateApplyMarker(path, clock);
  marker.recordSpawned();
  expect(existsSync(path)).toBe(false);

  marker.recordStaged({ ...target, attempt: 2 });
  const stagedAtMs = clock.now();
  await clock.advance(1000);
  marker.recordRequested({ ...target, trigger: 'explicit' });
  marker.recordQuitForUpdate();
  marker.recordSpawned();
  marker.recordSpawnFailed(Object.assign(new Error(), { code: 'ETXTBSY' }));
  const found = createUpdateApplyMarker(path, clock).peek();
  expect(found).toEqual({
    version: 1,
    ...target,
    phase: 'spawn_failed',
    trigger: 'explicit',
    attempt: 2,
    stagedAtMs,
    requestedAtMs: clock.now(),
    quitForUpdate: true,
    spawnErrno: 'E_OTHER',
  });

  marker.recordRequested({ ...target, targetVersion: '3.0.0', trigger: 'idle' });
  expect(marker.peek()).toMatchObject({ phase: 'requested', stagedAtMs: clock.now() });
  expect(marker.peek()).not.toHaveProperty('attempt');
  marker.clear();
  expect(createUpdateApplyMarker(path).peek()).toBeNull();
});

test('a damaged file is removed', () => {
  const path = markerFile();
  writeFileSync(path, '{"version":1,"phase":');
  expect(createUpdateApplyMarker(path).peek()).toBeNull();
  expect(existsSync(path)).toBe(false);
});

const MINUTE = 60_000;
const requested = { phase: 'requested', requestedAtMs: 0 } as const;

test.each<[string, Partial<UpdateApplyRecord>, string, number, string[]]>([
  ['the new version, at once', requested, '2.0.0', 1000, ['confirmed']],
  ['the new version, much later', requested, '2.0.0', 5 * MINUTE, ['confirmed_late TAMB-E0608']],
  [
    'the new version, much later, after a plain quit',
    { ...requested, trigger: 'quit' },
    '2.0.0',
    5 * MINUTE,
    ['confirmed'],
  ],
  ['an installer that did its work', { phase: 'spawned' }, '2.0.0', 1000, ['spawned', 'confirmed']],
  ['a build that waits for its quit', {}, '1.0.0', 1000, []],
  [
    'a Mac’s build that was to be there by now',
    { mechanism: 'squirrel' },
    '1.0.0',
    1000,
    ['stale_version TAMB-E0609'],
  ],
  [
    'a file that couldn’t be replaced',
    { phase: 'spawn_failed' },
    '1.0.0',
    1000,
    ['stale_version TAMB-E0605'],
  ],
  [
    'an installer that never ran',
    { phase: 'spawn_failed', mechanism: 'nsis' },
    '1.0.0',
    1,
    ['stale_version TAMB-E0606'],
  ],
  ['a restart into the old version', requested, '1.0.0', 1000, ['stale_version TAMB-E0610']],
  ['a version that somebody else installed', requested, '3.0.0', 1000, ['marker_orphaned']],
  ['a marker of last month', requested, '2.0.0', 30 * 24 * 60 * MINUTE, ['marker_orphaned']],
])('what is reported of an update: %s', (_, marker, running, nowMs, expected) => {
  const outcomes = decideUpdateApplySettlement(
    { version: 1, ...target, phase: 'staged', stagedAtMs: 0, ...marker },
    running,
    nowMs,
  );
  expect(outcomes.map(({ outcome, error }) => [outcome, error?.code].filter(Boolean).join(' '))).toEqual(
    expected,
  );
});
