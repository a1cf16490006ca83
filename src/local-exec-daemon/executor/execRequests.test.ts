import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CONSENT_MISSING } from '../../foundation/local-tools/decideUse.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { openOutputFiles } from '../shell/outputFiles.ts';
import { ALREADY_STARTED } from './permissionGate.ts';
import { ADA, BOB, consented, type ExecutorBench, executorBench } from './testing/executorBench.ts';

const COMMAND = 'echo ran >> runs';
const exec = (message: object, approvalId?: string) =>
  ({ ...consented(approvalId), kind: 'exec', serverMessageJson: JSON.stringify(message) }) as const;
const run = (approvalId?: string) =>
  exec({ shellStreamArgs: { command: COMMAND }, unknownField: 1 }, approvalId);

/** A home whose start-up file runs before any command, and waits for the test. */
function withSlowShell({ root }: ExecutorBench) {
  vi.stubEnv('HOME', root);
  vi.stubEnv('SHELL', '/bin/bash');
  onTestFinished(() => void vi.unstubAllEnvs());
  for (const name of ['.bashrc', '.bash_profile'])
    writeFileSync(join(root, name), 'touch ~/starting; until [ -e ~/go -o ! -d ~ ]; do sleep 0.01; done');
  return {
    isStarting: () => vi.waitUntil(() => existsSync(join(root, 'starting'))),
    go: () => writeFileSync(join(root, 'go'), ''),
  };
}

test('an approved command runs once, even if it is delivered again or to another daemon', async () => {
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

test('a started command is remembered for a week, then forgotten, even if the daemon keeps running', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { startsFolder } = executorBench().paths;
  mkdirSync(startsFolder);
  for (const days of [6, 8]) {
    const mark = join(startsFolder, `${days} days ago`);
    writeFileSync(mark, '');
    const at = new Date(Date.now() - days * DAY_MS);
    utimesSync(mark, at, at);
  }
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(DAY_MS);
    expect(readdirSync(startsFolder)).toEqual(['6 days ago']);
  });
});

test('a user who chose "always" is asked again once the team says "ask"', async () => {
  const bench = executorBench();
  withSlowShell(bench).go();
  const outcomeUnder = async (localToolPermissionCeiling?: string) => {
    bench.setSettings({ localToolPermission: 'always', localToolPermissionCeiling });
    return JSON.stringify((await bench.ask(run())).at(-1)).includes(CONSENT_MISSING);
  };
  expect([await outcomeUnder(), await outcomeUnder('ask')]).toEqual([false, true]);
  expect(readFileSync(join(bench.root, 'runs'), 'utf8')).toBe('ran\n');
});

test.each<[string, (bench: ExecutorBench, ids: { approvalId: string; requestId: string }) => unknown]>([
  ['no longer approved', ({ ask }, { approvalId }) => ask({ kind: 'retire-approval', approvalId })],
  ['withdrawn by the host', ({ approvals }) => approvals.clear()],
  ['cancelled', ({ ask }, { requestId }) => ask({ kind: 'cancel', requestId })],
  ['forbidden', ({ setSettings }) => setSettings({ localToolPermissionCeiling: 'never' })],
  ['orphaned by a sign-out', ({ signOut }) => signOut()],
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

test('a command’s approval also allows reading its account’s output files, but no lookalikes', async () => {
  const bench = executorBench();
  withSlowShell(bench).go();
  const { ask, approve, root } = bench;
  const approvalId = approve('run-command', 'echo public words');
  const read = async (path: string, id = approvalId, origin = ADA) =>
    JSON.stringify(await ask(exec({ readArgs: { path } }, id), origin));
  await ask(
    exec({ shellStreamArgs: { command: 'echo public words', fileOutputThresholdBytes: 1 } }, approvalId),
  );
  const output = join(root, 'terminals', ...readdirSync(join(root, 'terminals')));
  expect(await read(output)).toContain('public words');
  expect(await read(output, approve('run-command', 'true', BOB), BOB)).toContain(CONSENT_MISSING);

  for (const path of ['diary', 'terminals/1.txt']) writeFileSync(join(root, path), 'private words');
  for (const path of ['terminals/../diary', 'terminals/1.txt'])
    expect(await read(path), path).toContain(CONSENT_MISSING);
  for (const link of [symlinkSync, linkSync]) {
    rmSync(output);
    link(join(root, 'diary'), output);
    expect(await read(output)).not.toContain('private words');
  }
});

test('old output files are removed, but not the user’s own files in the same folder', () => {
  const folder = join(executorBench().root, 'terminals');
  const files = openOutputFiles(folder);
  const [ended, running] = [files.create('ada'), files.create('ada')];
  ended.close();
  const own = join(folder, '2024.txt');
  writeFileSync(own, '', { mode: 0o600 });
  const paths = [ended.path, running.path, own];
  for (const path of paths) utimesSync(path, 0, 0);
  files.create('ada').close();
  running.close();
  expect(paths.map(existsSync)).toEqual([false, true, true]);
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
