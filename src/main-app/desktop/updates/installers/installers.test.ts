import {
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createAppImageUpdater } from './appImageUpdater.ts';
import { captureShipItDiagnostics } from './mac/macApplyDiagnostics.ts';
import { readShipItStagedRequest } from './mac/shipItRequest.ts';
import { createWindowsInstallerUpdater } from './windowsInstaller.ts';

function makeFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'installers-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

function appImage({ relaunch = vi.fn() } = {}) {
  const folder = makeFolder();
  const [path, staged] = [join(folder, 'Orvo.AppImage'), join(folder, 'staged')];
  writeFileSync(path, 'old');
  writeFileSync(staged, 'new');
  const onSpawnError = vi.fn();
  const updater = createAppImageUpdater({
    appImagePath: path,
    log() {},
    relaunch,
    relaunchArgs: ['--again'],
    quitApp() {},
  });
  const failure = () => String(onSpawnError.mock.calls[0]?.[0]);
  return {
    folder,
    path,
    staged,
    updater,
    relaunch,
    failure,
    install: () => updater.installOnQuit(staged, { forceRun: true, onSpawnError }),
  };
}

test('an AppImage is swapped for the new one, which then starts', () => {
  const { path, updater, install, relaunch } = appImage();
  expect(updater.canReplace()).toBe(true);
  install();
  expect(readFileSync(path, 'utf8')).toBe('new');
  expect(statSync(path).mode & 0o777).toBe(0o755);
  expect(relaunch).toHaveBeenCalledWith(path, ['--again'], expect.any(Function));
});

test('without the new file, the old AppImage stays and starts again', () => {
  const { path, staged, install, relaunch, failure } = appImage();
  rmSync(staged);
  install();
  expect(readFileSync(path, 'utf8')).toBe('old');
  expect(failure()).toContain('ENOENT');
  expect(relaunch).toHaveBeenCalledOnce();
});

test('a link in the place of the AppImage is left alone', () => {
  const { folder, path, updater, install, relaunch, failure } = appImage();
  writeFileSync(join(folder, 'elsewhere'), 'somebody’s');
  rmSync(path);
  symlinkSync(join(folder, 'elsewhere'), path);
  expect(updater.canReplace()).toBe(false);
  install();
  expect(failure()).toBe(`Error: ${path} is no longer a regular file`);
  expect(lstatSync(path).isSymbolicLink()).toBe(true);
  expect(readdirSync(folder).toSorted()).toEqual(['Orvo.AppImage', 'elsewhere']);
  expect(relaunch).not.toHaveBeenCalled();
});

function windows(output: string) {
  const runPowerShell = vi.fn<(args: readonly string[]) => Promise<string>>(async () => output);
  const startDetached = vi.fn();
  const updater = createWindowsInstallerUpdater({
    runPowerShell,
    startDetached,
    allowedSigners: ['Maker'],
    quitApp() {},
    log() {},
  });
  return { updater, runPowerShell, startDetached };
}

test.each([
  ['{"status":"Valid","signerCommonName":"Maker"}\r\n', null],
  ['{"status":"Valid","signerCommonName":"Mallory"}', 'unexpected signer "Mallory"'],
  ['{"status":"NotSigned","signerCommonName":""}', 'signature status NotSigned'],
  ['WARNING\n{"status":"Valid","signerCommonName":"Maker"}', 'unreadable signature probe output'],
])('for the signature %s, the refusal is %s', async (output, refusal) => {
  const { updater, runPowerShell } = windows(output);
  const verified = updater.verifySignature("C:\\Users\\O'Hara\\setup.exe");
  if (refusal) await expect(verified).rejects.toThrow(refusal);
  else await verified;
  expect(runPowerShell.mock.calls[0]?.[0][3]).toContain("-LiteralPath 'C:\\Users\\O''Hara\\setup.exe'");
});

test('an installer runs silently, and a failure to start it is reported', () => {
  const { updater, startDetached } = windows('');
  const onSpawnError = vi.fn();
  updater.installOnQuit('setup.exe', { forceRun: true, onSpawnError });
  expect(startDetached).toHaveBeenCalledWith('setup.exe', ['--updated', '/S', '--force-run'], onSpawnError);
  startDetached.mockImplementation(() => {
    throw new Error('EACCES');
  });
  updater.installOnQuit('setup.exe', { onSpawnError });
  expect(onSpawnError).toHaveBeenCalledOnce();
});

test('the Mac updater’s staged build is read, unless it lies outside the update folder', async () => {
  const folder = makeFolder();
  const staged = (bundle: string) =>
    writeFileSync(
      join(folder, 'ShipItState.plist'),
      JSON.stringify({ updateBundleURL: pathToFileURL(bundle).href }),
    );
  expect(await readShipItStagedRequest(folder)).toBeNull();
  staged(join(folder, 'update.abc/Orvo Bot.app/'));
  expect(await readShipItStagedRequest(folder)).toBe(join(folder, 'update.abc'));
  staged('/Users/ada/Documents/Orvo Bot.app');
  await expect(readShipItStagedRequest(folder)).rejects.toThrow('names no update folder');
  writeFileSync(join(folder, 'ShipItState.plist'), '<plist>');
  await expect(readShipItStagedRequest(folder)).rejects.toThrow('the request is not JSON');
});

test('a failed update is reported with the updater’s log since the attempt began', async () => {
  const folder = makeFolder();
  mkdirSync(join(folder, 'cache'));
  const logPath = join(folder, 'cache/ShipIt_stderr.log');
  const captureMessage = vi.fn();
  const capture = (logStartOffset: number) =>
    captureShipItDiagnostics(
      {
        crashReports: { captureMessage },
        log() {},
        logPath,
        executable: '/a.app/Contents/MacOS/a',
        home: folder,
      },
      { targetVersion: '2.0.0', fromVersion: '1.0.0', attempt: 2, logStartOffset },
    );
  await capture(0);
  expect(captureMessage).not.toHaveBeenCalled();
  writeFileSync(logPath, 'earlier\nfailed now\n');
  await capture(8);
  await capture(1000);
  const texts = captureMessage.mock.calls.map(([, { attachments }]) => attachments[0].data);
  expect(texts).toEqual(['log size: 19 bytes\nfailed now\n', 'log size: 19 bytes\nearlier\nfailed now\n']);
  expect(captureMessage.mock.calls[0]?.[1].tags).toMatchObject({ target_version: '2.0.0', attempt: '2' });
});
