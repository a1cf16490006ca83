import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { desktopStatusMarker } from './statusMarker.ts';

test('the status marker holds the latest status, readable by the user alone', async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), 'status-'));
  onTestFinished(() => rmSync(userDataDir, { recursive: true }));
  const write = desktopStatusMarker({ userDataDir, pid: 5, appVersion: '1.2.3', startedAtMs: 9 });
  await Promise.all([write(true), write(false)]);
  const file = join(userDataDir, 'desktop-status.json');
  expect(readFileSync(file, 'utf8')).toBe(
    '{"version":1,"pid":5,"appVersion":"1.2.3","startedAtMs":9,"signedIn":false}',
  );
  expect(statSync(file).mode & 0o777).toBe(0o600);
});
