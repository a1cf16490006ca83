import { existsSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { describe, expect, test, vi } from 'vitest';
import { createRequestContext } from './context.ts';
import { allowed, openComputer, sleepersOf, uniqueSeconds } from './testing/testComputer.ts';

const START_UP = 'echo noise; export FROM_RC=yes GONE=1; greet() { echo "hi $1"; }; alias shout="echo HEY"\n';

describe.each(['/bin/bash', '/bin/zsh'].filter((shell) => existsSync(shell)))('%s', (shell) => {
  const files = { '.bash_profile': START_UP, '.zshrc': START_UP, 'sub/file': '' };

  test('starts with the user’s shell state, and passes it on to the same owner’s next command', async () => {
    const { run, home } = openComputer({ shell, files });
    expect(await run('greet $FROM_RC; shout; echo $TAMB_AGENT >/dev/stderr; exit 3')).toMatchObject({
      stdout: 'hi yes\nHEY\n',
      stderr: '1\n',
      exit: { code: 3 },
    });
    const first = await run(`set -eu; export NEW="it's\n2"; unset GONE PAGER; f() { echo f; }; cd sub`);
    expect(first).toMatchObject({ stderr: '', exit: { code: 0, cwd: join(home, 'sub') } });
    const probe = 'false; f 2>/dev/null; echo "$NEW|$GONE|$PAGER"';
    expect((await run(probe)).stdout).toBe("f\nit's\n2||\n");
    expect(
      (
        await run(
          probe,
          {},
          allowed.withConsent('bob', async () => undefined),
        )
      ).stdout,
    ).toBe('|1|cat\n');
  });

  test('a folder’s name never becomes code', async () => {
    const { run, home } = openComputer({ shell, files: { 'x\ntouch owned/file': '' } });
    await run('cd x*');
    await run('true');
    expect(existsSync(join(home, 'owned'))).toBe(false);
  });
});

test.each(['/bin/bash', '/usr/bin/fish'])('with %s, a command that waits for input ends', async (shell) => {
  const { run, home } = openComputer({ shell });
  expect(await run('cat; read line; echo "é $?"; cat /dev/tty')).toMatchObject({
    stdout: 'é 1\n',
    exit: { code: 1, cwd: home },
  });
});

test('consent is asked for after the start-up files have run, and without it nothing starts', async () => {
  const { run, ask, home } = openComputer({ files: { '.bash_profile': 'touch ~/retired' } });
  const context = allowed.withConsent('ada', async () =>
    existsSync(join(home, 'retired')) ? 'Retired.' : undefined,
  );
  expect(await run('touch x', {}, context)).toEqual({ stdout: '', stderr: '', rejected: 'Retired.' });
  expect(
    await ask({ case: 'backgroundShellSpawnArgs', value: { command: 'touch x' } }, context),
  ).toMatchObject([{ value: { result: { case: 'rejected' } } }, { case: 'streamClose' }]);
  expect((await run('touch x', {}, createRequestContext('never asked'))).rejected).toBeDefined();

  const [cancelled, cancel] = allowed.withCancel();
  expect(
    (
      await run(
        'touch x',
        {},
        cancelled.withConsent('ada', async () => {
          cancel();
          return undefined;
        }),
      )
    ).rejected,
  ).toMatch(/cancelled/);
  expect(existsSync(join(home, 'x'))).toBe(false);
});

test.each([undefined, { type: 2 }])(
  'the shell starts in the same turn as its consent (policy %j)',
  async (requestedSandboxPolicy) => {
    const { run } = openComputer();
    const children = () => readFileSync(`/proc/self/task/${process.pid}/children`, 'utf8').split(' ');
    let isStarted = false;
    const context = allowed.withConsent('ada', async () => {
      const before = children();
      // A tick queued by a promise job runs once all such jobs are done, and before anything else.
      process.nextTick(() => (isStarted = children().some((pid) => !before.includes(pid))));
      return undefined;
    });
    await run('true', { requestedSandboxPolicy }, context);
    expect(isStarted).toBe(true);
  },
);

test.each([undefined, { type: 2 }])(
  'cancelling ends the whole tree (policy %j)',
  async (requestedSandboxPolicy) => {
    const { run } = openComputer();
    const time = uniqueSeconds();
    const [context, cancel] = allowed.withCancel();
    const running = run(
      `(setsid sleep ${time} &); (env -i sleep ${time} &); (trap '' TERM; sleep ${time}) & setsid env -i sleep ${time} & sleep ${time}`,
      { requestedSandboxPolicy },
      context,
    );
    await expect.poll(() => sleepersOf(time)).toBe(5);
    cancel();
    expect((await running).exit).toMatchObject({ aborted: true, timedOut: false });
    expect(sleepersOf(time)).toBe(0);
  },
);

test('a time limit ends a command; a job left with & is neither waited for nor ended', async () => {
  const { run } = openComputer();
  expect((await run('sleep 300', { timeout: 50 })).exit).toMatchObject({ aborted: true, timedOut: true });
  const time = uniqueSeconds();
  const { stdout } = await run(`sleep ${time} & echo $!`);
  await expect.poll(() => sleepersOf(time)).toBe(1);
  process.kill(Number(stdout));
});

test('a command waits while its reader pauses, and ends when the reader leaves', async () => {
  const { answersTo, home } = openComputer();
  const time = uniqueSeconds();
  const command = `sleep ${time} & head -c 900000 /dev/zero | tr '\\0' a; touch done`;
  for await (const _first of answersTo({ case: 'shellStreamArgs', value: { command } })) {
    await delay(300);
    break;
  }
  expect([existsSync(join(home, 'done')), sleepersOf(time)]).toEqual([false, 0]);
});

test('a slow reader loses nothing of a command that has exited', async () => {
  const { answersTo } = openComputer();
  let size = 0;
  for await (const { message } of answersTo({
    case: 'shellStreamArgs',
    value: { command: 'printf a; sleep 0.05; seq 10000' },
  })) {
    if (message.case === 'shellStream' && message.value.event.case === 'stdout')
      size += message.value.event.value.data.length;
    await delay(150);
  }
  expect(size).toBe(1 + 48_894);
});

test('endless output is bounded on the wire and on disk', async () => {
  const { run } = openComputer();
  const { stdout, exit } = await run('echo first; yes | head -c 100000000');
  expect(stdout.length).toBeLessThanOrEqual(2 ** 20);
  expect(statSync(exit!.outputPath!).size).toBeLessThan(65 * 2 ** 20);
  expect((await run(`head -n 2 ${exit!.outputPath}`)).stdout).toBe('first\ny\n');
});

test('a background command outlives its request, and ends with the manager', async () => {
  const { ask, manager } = openComputer();
  const time = uniqueSeconds();
  const [context, cancel] = allowed.withCancel();
  const [answer] = await ask(
    { case: 'shellStreamArgs', value: { command: `echo up; sleep ${time}`, isBackground: true } },
    context,
  );
  cancel();
  if (answer?.case !== 'shellStream' || answer.value.event.case !== 'backgrounded')
    throw new Error('Not started');
  await expect.poll(() => sleepersOf(time)).toBe(1);
  await manager.close();
  expect(sleepersOf(time)).toBe(0);
  expect(readFileSync(answer.value.event.value.outputPath, 'utf8')).toMatch(/^up\n.*Stopped/s);
});

test.each([undefined, { type: 2 }])(
  'no secret of the app reaches a command, and no command reaches the log (policy %j)',
  async (requestedSandboxPolicy) => {
    vi.stubEnv('TAMB_HOST_GATEWAY_TOKEN', 'hunter2');
    vi.stubEnv('TAMB_HTTPS_PROXY', 'http://ada:hunter2@proxy:1');
    vi.stubEnv('https_proxy', 'http://ada:hunter2/@x@proxy:1');
    const logs = (['log', 'warn', 'error'] as const).map((level) => vi.spyOn(console, level));
    const { run } = openComputer();
    const { stdout } = await run('env; cat /proc/$$/environ; echo private; private-command', {
      requestedSandboxPolicy,
    });
    expect(stdout).toContain('https_proxy=http://proxy:1');
    expect(stdout).not.toContain('hunter2');
    expect(JSON.stringify(logs.map((log) => log.mock.calls))).not.toContain('private');
  },
);

test('a command is refused if its folder is missing, outside the root or behind a link', async () => {
  const { run, ask, home } = openComputer({ files: { letter: 'kept', 'docs/file': '' } });
  symlinkSync('/usr', join(home, 'out'));
  symlinkSync('.', join(home, 'link'));
  const command = 'rm -rf let*';
  for (const workingDirectory of ['missing', 'letter', '..', 'out', 'link', 'link/docs']) {
    expect((await run(command, { workingDirectory })).thrown).toContain(workingDirectory);
    const value = { command, workingDirectory };
    expect(await ask({ case: 'backgroundShellSpawnArgs', value })).toMatchObject([{ case: 'throw' }]);
  }
  expect(existsSync(join(home, 'letter'))).toBe(true);
  expect((await run('pwd')).stdout).toBe(`${home}\n`);
});

test('reads and listings stay inside the root and the size limit; other kinds of request get an answer', async () => {
  const { ask, home } = openComputer({
    files: { 'a.txt': '1\r\n2\r\n3', 'big.txt': '12345678', 'd/e': '' },
    maxFileBytes: 7,
  });
  symlinkSync('/etc', join(home, 'out'));
  const read = async (value: object) => (await ask({ case: 'readArgs', value }))[0];
  expect(await read({ path: 'a.txt', offset: 2, limit: 1 })).toMatchObject({
    value: { result: { value: { output: { value: '2\n' }, totalLines: 3 } } },
  });
  expect(await read({ path: 'big.txt' })).toMatchObject({
    value: { result: { case: 'error', value: { error: expect.stringContaining('too large') } } },
  });
  expect(await read({ path: 'out/passwd' })).toMatchObject({
    case: 'throw',
    value: { id: 7, error: expect.stringContaining('symlink') },
  });
  expect((await ask({ case: 'lsArgs', value: { path: '.' } }))[0]).toMatchObject({
    value: {
      result: {
        value: {
          entries: [
            { name: 'a.txt' },
            { name: 'big.txt' },
            { name: 'd', isDirectory: true },
            { name: 'out', isDirectory: false },
          ],
        },
      },
    },
  });
  expect(await ask({ case: 'writeShellStdinArgs', value: {} })).toMatchObject([{ case: 'throw' }]);
});

test('the end of a large file is read in pieces', async () => {
  const { ask, home } = openComputer();
  writeFileSync(join(home, 'log'), `${'ééé\n'.repeat(1_000_000)}last`);
  expect((await ask({ case: 'readArgs', value: { path: 'log', offset: -2 } }))[0]).toMatchObject({
    value: { result: { value: { output: { value: 'ééé\nlast' }, totalLines: 1_000_001, truncated: false } } },
  });
});
