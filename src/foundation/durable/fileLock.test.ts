import { mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { withFileLock } from './fileLock.ts';

test('if two processes find an abandoned lock at once, the second waits for the first', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lock-'));
  const lockPath = join(folder, 'file.lock');
  writeFileSync(lockPath, '');
  utimesSync(lockPath, 1, 1);
  const time = Date.now();
  const now = vi.spyOn(Date, 'now').mockImplementationOnce(() => {
    // Another process takes it over while this one checks its age.
    rmSync(lockPath);
    writeFileSync(lockPath, 'theirs');
    return time;
  });
  onTestFinished(() => {
    now.mockRestore();
    rmSync(folder, { recursive: true });
  });

  const work = vi.fn();
  const done = withFileLock(join(folder, 'file'), work);
  await delay(20);
  expect(work).not.toHaveBeenCalled();
  expect(readFileSync(lockPath, 'utf8')).toBe('theirs');
  rmSync(lockPath);
  await done;
  expect(work).toHaveBeenCalledOnce();
});
