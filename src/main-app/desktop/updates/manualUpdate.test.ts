import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { linuxInstallKindOf } from '../../../main-core/environment/installKind.ts';
import { linuxDownloadUrl, manualUpdateOf, probePackageManagerCandidate } from './manualUpdate.ts';

const packaged = '/opt/Orvo Bot/node';
const mounted = {
  appImagePath: '/home/ada/Orvo.AppImage',
  appImageFolder: '/tmp/.mount/',
  executable: '/tmp/.mount/node',
};
const debList = '/var/lib/dpkg/info/orvo-bot.list';
const debRepository = '/etc/apt/sources.list.d/orvo-bot.sources';

test.each([
  ['an AppImage', mounted, [], 'download'],
  [
    'a deb started by an AppImage',
    { ...mounted, executable: packaged },
    [debList, debRepository],
    'deb present',
  ],
  ['an AppImage whose file isn’t known', { ...mounted, appImagePath: ' ' }, [], 'download'],
  ['a deb without a repository', { executable: packaged }, [debList], 'deb missing'],
  ['an rpm', { executable: packaged }, ['/etc/yum.repos.d/orvo-bot.repo'], 'rpm present'],
  ['an unpacked folder', { executable: '/srv/node' }, [debList], 'download'],
])('the way to update %s is “$3”', (_, facts, files, expected) => {
  const install = linuxInstallKindOf({
    platform: 'linux',
    appImagePath: undefined,
    appImageFolder: undefined,
    ...facts,
    exists: (path) => files.includes(path),
  });
  const manual = manualUpdateOf(install, (format) => linuxDownloadUrl(format, 'x64'));
  expect(manual?.kind === 'package' ? `${manual.format} ${manual.repository}` : manual?.kind).toBe(expected);
});

function folderWithTool(script: string) {
  const folder = mkdtempSync(join(tmpdir(), 'package-manager-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'apt-cache'), script, { mode: 0o755 });
  return folder;
}

test.each([
  ['orvo-bot:\n  Installed: 1.0.0\n  Candidate: 2.0.0~beta.1\n', '2.0.0-beta.1'],
  ['orvo-bot:\n  Installed: (none)\n  Candidate: (none)\n', null],
])('the available version is read from the package manager’s answer', async (answer, version) => {
  const folder = folderWithTool(
    `#!/bin/sh\n[ "$LC_ALL $*" = "C policy orvo-bot" ] && printf '%s' '${answer}'\n`,
  );
  expect(await probePackageManagerCandidate('deb', { env: { PATH: `${folder}:/usr/bin:/bin` } })).toBe(
    version,
  );
});

test('a package manager that hangs or is missing offers no version', async () => {
  const folder = folderWithTool('#!/bin/sh\nexec sleep 60\n');
  const env = { PATH: `${folder}:/usr/bin:/bin` };
  expect(await probePackageManagerCandidate('deb', { env, timeoutMs: 50 })).toBeNull();
  expect(await probePackageManagerCandidate('rpm', { env: { PATH: folder } })).toBeNull();
});
