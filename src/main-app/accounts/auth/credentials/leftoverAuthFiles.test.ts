import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removeLeftoverAuthFiles } from './leftoverAuthFiles.ts';

test('credentials that a killed process left behind are removed, and nothing else', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'leftovers-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const leftover = 'local-exec-daemon-credential.json.0123456789abcdef.tmp';
  const kept = [
    'local-exec-daemon-connection.json',
    'local-exec-daemon-credential.json',
    'notes.json.0123456789abcdef.tmp',
  ];
  for (const name of [leftover, ...kept]) writeFileSync(join(folder, name), '');
  expect(await removeLeftoverAuthFiles(folder)).toEqual({ outcome: 'deleted', removed: 1 });
  expect(readdirSync(folder)).toEqual(kept);
  expect(await removeLeftoverAuthFiles(folder)).toEqual({ outcome: 'not_found', removed: 0 });
  expect(await removeLeftoverAuthFiles(join(folder, 'missing'))).toEqual({
    outcome: 'not_found',
    removed: 0,
  });

  // A folder in its place can't be removed like a file.
  mkdirSync(join(folder, leftover));
  expect(await removeLeftoverAuthFiles(folder)).toEqual({ outcome: 'error', removed: 0 });
});
