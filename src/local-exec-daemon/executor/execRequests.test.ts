import { existsSync, linkSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { CONSENT_MISSING } from '../../foundation/local-tools/decideUse.ts';
import { ALREADY_STARTED } from './permissionGate.ts';
import { consented, type ExecutorBench, executorBench } from './testing/executorBench.ts';

const COMMAND = 'echo ran >> runs';
const exec = (message: object, approvalId?: string) =>
  ({ ...consented(approvalId), kind: 'exec', serverMessageJson: JSON.stringify(message) }) as const;
const run = (approvalId?: string) =>
  exec({ shellStreamArgs: { command: COMMAND }, unknownField: 1 }, approvalId);

/** A home whose start-up file runs before any command, and waits for the test. */
function withSlowShell({ root }: ExecutorBench) {
  vi.stubEnv('HOME', root);
  vi.stubEnv('SHELL', '/bin/bash');
  for (const name of ['.bashrc', '.bash_profile'])
    writeFileSync(join(root, name), 'touch ~/starting; until [ -e ~/go ]; do sleep 0.01; done');
  return {
    isStarting: () => vi.waitUntil(() => existsSync(join(root, 'starting')), { timeout: 10_000 }),
    go: () => writeFileSync(join(root, 'go'), ''),
  };
}

test('an approved command runs once, however often and to whichever daemon it is delivered', async () => {
  const bench = executorBench();
  withSlowShell(bench).go();
  const { ask, approve, restart, root } = bench;
  expect(await ask(run())).toMatchObject([{ message: { throw: { error: CONSENT_MISSING } } }]);
  const approvalId = approve('run-command', COMMAND);
  await Promise.all([ask(run(approvalId)), ask(run(approvalId))]);
  restart();
  expect(JSON.stringify(await ask(run(approvalId)))).toContain(ALREADY_STARTED);
  await ask(exec({ backgroundShellSpawnArgs: { command: COMMAND } }, approvalId));
  await ask(exec({ shellStreamArgs: { command: `${COMMAND} ` } }, approvalId));
  expect(readFileSync(join(root, 'runs'), 'utf8')).toBe('ran\n');
});

test.each<[string, (bench: ExecutorBench, ids: { approvalId: string; requestId: string }) => unknown]>([
  ['retired', ({ ask }, { approvalId }) => ask({ kind: 'retire-approval', approvalId })],
  ['withdrawn by the host', ({ approvals }) => approvals.clear()],
  ['cancelled', ({ ask }, { requestId }) => ask({ kind: 'cancel', requestId })],
  ['forbidden', ({ setSettings }) => setSettings({ localToolPermissionCeiling: 'never' })],
  ['signed out', ({ signOut }) => signOut()],
])('a command that is %s while its shell starts never runs', async (_, meanwhile) => {
  const bench = executorBench();
  const shell = withSlowShell(bench);
  const approvalId = bench.approve('run-command', COMMAND);
  const request = run(approvalId);
  const answers = bench.ask(request);
  await shell.isStarting();
  await meanwhile(bench, { ...request, approvalId });
  shell.go();
  expect((await answers).at(-1)?.kind).toBe('control');
  expect(existsSync(join(bench.root, 'runs'))).toBe(false);
});

test("a command's approval reads its output, and nothing that only looks like it", async () => {
  const { ask, approve, root } = executorBench();
  const approvalId = approve('run-command', COMMAND);
  const read = async (path: string) => JSON.stringify(await ask(exec({ readArgs: { path } }, approvalId)));
  mkdirSync(join(root, 'terminals'));
  writeFileSync(join(root, 'terminals/1.txt'), 'output');
  writeFileSync(join(root, 'diary'), 'private words');
  symlinkSync('../diary', join(root, 'terminals/soft'));
  symlinkSync('..', join(root, 'terminals/up'));
  expect(await read(join(root, 'terminals/1.txt'))).toContain('"output"');
  for (const path of ['diary', 'terminals/../diary', 'terminals/soft', 'terminals/up/diary'])
    expect(await read(path), path).not.toContain('private words');
  linkSync(join(root, 'diary'), join(root, 'terminals/hard'));
  expect(await read('terminals/hard')).not.toContain('private words');
});

test('a confined command cannot give itself consent', async () => {
  const bench = executorBench();
  withSlowShell(bench).go();
  const command = [
    'touch inside',
    'rm -r data/app/local-tool-starts',
    'mv data/app .moved',
    'mv data .away',
    'mkdir -p data/app',
    'echo always > data/app/settings.json',
  ].join('; ');
  const sandboxPolicy = { type: 'TYPE_WORKSPACE_READWRITE' };
  await bench.ask(
    exec(
      { shellStreamArgs: { command, requestedSandboxPolicy: sandboxPolicy } },
      bench.approve('run-command', command),
    ),
  );
  expect([join(bench.root, 'inside'), bench.paths.startsFolder].map(existsSync)).toEqual([true, true]);
  expect(readFileSync(join(bench.root, 'data/app/settings.json'), 'utf8')).toBe('{}');
});

test('a damaged message is answered with an error', async () => {
  const answers = await executorBench().ask({ ...exec({}), serverMessageJson: '{"lsArgs":' });
  expect(answers).toMatchObject([{ kind: 'control', message: { throw: { error: expect.any(String) } } }]);
});
