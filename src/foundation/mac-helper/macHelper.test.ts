import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createDeviceToolsClient, createLocationClient } from './deviceClients.ts';
import { installMacHelper } from './install.ts';
import { locateMacHelper } from './locate.ts';
import { MacMessagesHelperClient } from './messagesClient.ts';
import { type CompanionScript, startScriptedCompanion } from './testing/scriptedCompanion.ts';

const writing =
  (text: string): CompanionScript[string] =>
  (_, socket) =>
    void socket.end(text);

test('parameters can’t replace a request’s id or method, and only the first line of a reply counts', async () => {
  using companion = await startScriptedCompanion({ echo: writing('{"said":"ä"}\n{"error":"later"}\n') });
  expect(await companion.call('echo', { method: 'other', id: 7, word: 'x' })).toEqual({ said: 'ä' });
  expect(JSON.stringify(companion.requests)).toMatch(
    /^\[\{"word":"x","id":1,"method":"echo","requestID":"[\w-]{36}"\}\]$/,
  );
});

test.each([
  ['no_access', writing('{"error":"no_access"}\n'), 0],
  ['sidecar_invalid_reply', writing('[]\n'), 0],
  ['JSON', writing('nonsense\n'), 0],
  ['sidecar_closed', writing('{"half'), 0],
  ['sidecar_timeout', () => undefined, 30],
])('a call to the Mac helper fails with %s, and isn’t repeated', async (error, ask, timeoutMs) => {
  using companion = await startScriptedCompanion({ ask });
  await expect(companion.call('ask', {}, timeoutMs)).rejects.toThrow(error);
  expect(companion.requests.length).toBeLessThan(2);
});

test('a read is retried with the same request id if the idle helper exits; a send is never repeated', async () => {
  using companion = await startScriptedCompanion({
    'device-tools/status': () => (companion.requests.length === 1 ? companion.exit() : { state: 'denied' }),
    'send-message': () => companion.exit(),
  });
  const observe = vi.fn();
  const client = { installDir: '', call: companion.call, observe };
  expect(await createDeviceToolsClient(client).status('notes', { retryAcrossIdleExit: true })).toBe('denied');
  expect(companion.requests[1]).toEqual(companion.requests[0]);
  expect(observe.mock.calls).toMatchObject([
    [{ caller: 'device-tools', op: 'status', outcome: 'ok', launches: 1, closed_retries: 1 }],
  ]);
  const sending = new MacMessagesHelperClient(client).sendMessage({ chatId: 'c', textFile: 'f' });
  await expect(sending).rejects.toThrow('sidecar_closed');
  await expect(createLocationClient(client).status({ launch: false })).rejects.toMatchObject({
    kind: 'unavailable',
  });
  expect([companion.requests.length, observe.mock.calls.length]).toEqual([3, 1]);
});

test('the helper is launched again if the first launch found an old one that has since quit', async () => {
  using companion = await startScriptedCompanion({ ask: () => ({}) }, { isRunning: false });
  const old = spawn('sleep', ['30']);
  writeFileSync(companion.recordPath, JSON.stringify({ rpcSocketPath: '/nowhere', pid: old.pid }));
  const launch = vi.fn(companion.start).mockImplementationOnce(async () => {
    old.kill();
    await once(old, 'exit');
  });
  await companion.call('ask', {}, 0, { launch });
  expect(launch).toHaveBeenCalledTimes(2);
});

test('a helper that never starts is launched only once, and an abort ends the wait', async () => {
  using companion = await startScriptedCompanion({}, { isRunning: false });
  const launch = vi.fn(async () => {});
  await expect(
    companion.call('ask', {}, 0, { launch, retry: { budgetMs: 200, afterClosed: 0 } }),
  ).rejects.toThrow('ENOENT');
  expect(launch.mock.calls.length).toBeLessThan(2);
  const abort = new AbortController();
  const waiting = companion.call('ask', {}, 0, { launch: async () => abort.abort(), signal: abort.signal });
  await expect(waiting).rejects.toThrow('sidecar_aborted');
});

test('the error for an incomplete reply names the missing field', async () => {
  using companion = await startScriptedCompanion({
    'find-contacts': () => ({ contacts: [] }),
    'copy-attachment': () => ({ path: 1 }),
  });
  const messages = new MacMessagesHelperClient({ installDir: '', call: companion.call });
  await expect(messages.findContacts('Ada', 5)).rejects.toThrow('helper_missing_total');
  await expect(messages.copyAttachment('a')).rejects.toThrow('helper_missing_path');
});

test("the app's helper replaces an older copy, with its symlinks, and is installed again if removed", async () => {
  using companion = await startScriptedCompanion({}, { isRunning: false });
  const home = companion.env.HOME;
  const bundlePath = join(home, 'Main.app/Contents/Helpers/Orvo Bot Helper.app');
  const installDir = join(home, 'sidecar');
  const target = join(installDir, 'Orvo Bot Helper.app');
  for (const bundle of [bundlePath, target]) {
    mkdirSync(bundle, { recursive: true });
    writeFileSync(join(bundle, 'program'), bundle);
    symlinkSync('program', join(bundle, 'current'));
  }
  const helper = locateMacHelper({
    env: {},
    execPath: join(home, 'Main.app/Contents/MacOS/Main'),
    moduleFolder: home,
  })!;
  await expect(installMacHelper(helper)).rejects.toThrow('sidecar_install_dir_missing');
  for (const _ of ['replaced', 'removed']) {
    expect(await Promise.all([1, 2].map(() => installMacHelper(helper, installDir)))).toEqual([
      target,
      target,
    ]);
    expect([readFileSync(join(target, 'program'), 'utf8'), readlinkSync(join(target, 'current'))]).toEqual([
      bundlePath,
      'program',
    ]);
    expect(readdirSync(installDir)).toHaveLength(1);
    rmSync(target, { recursive: true });
  }
});
