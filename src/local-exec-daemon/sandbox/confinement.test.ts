import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SandboxPolicy_ReadBoundary, SandboxPolicy_Type } from '../../proto/duzaziru/v1/agent_tools_pb.js';
import { allowed, openComputer } from '../exec/testing/testComputer.ts';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { appPathsOf } from './appPaths.ts';
import { resolveSandboxPolicy } from './policyForWorkspace.ts';
import { spawnSandboxed } from './spawnSandboxed.ts';
import { createSandboxHelper } from './support.ts';

const READWRITE = { type: SandboxPolicy_Type.WORKSPACE_READWRITE };
const HELPER = join(import.meta.dirname, '../sandbox-helper/main.ts');
const GIT = 'git -c user.name=A -c user.email=a@example.invalid';

function openWorkspace(options: Parameters<typeof openComputer>[0] = {}) {
  const computer = openComputer({
    files: { 'work/file': '', 'outside/file': 'kept', 'app-data/key': 'secret' },
    ...options,
  });
  const shell = (line: string) => execFileSync('sh', ['-c', line], { cwd: computer.home, stdio: 'pipe' });
  const confined = (command: string, policy: object = {}, workingDirectory = 'work') =>
    computer.run(command, { workingDirectory, requestedSandboxPolicy: { ...READWRITE, ...policy } });
  /** Makes all attempts in one sandbox, and gives those that succeeded. */
  async function successesOf(attempts: string[], policy?: object, workingDirectory?: string) {
    const lines = attempts.map((attempt, index) => `if (${attempt}) >/dev/null 2>&1; then echo ${index}; fi`);
    const { stdout, stderr, thrown } = await confined(
      [...lines, 'echo end'].join('\n'),
      policy,
      workingDirectory,
    );
    expect({ stdout, stderr, thrown }).toEqual({
      stdout: expect.stringMatching(/end\n$/),
      stderr: '',
      thrown: undefined,
    });
    return attempts.filter((_, index) => stdout.split('\n').includes(String(index)));
  }
  return { ...computer, shell, confined, successesOf };
}

test('a build works inside the sandbox, and no attempt to escape does', async () => {
  const { shell, successesOf, home } = openWorkspace();
  shell(
    `git init -q work && rm -r work/.git/hooks && git init -q work/lib/nested && ln -s ../outside work/link
    cd work && git init -q node_modules/a && git init -q --separate-git-dir=store .hidden/b
    ${GIT} commit -q --allow-empty -m zero && git worktree add -q .trees/c`,
  );
  const inside = [
    'mkdir out && echo a > out/a && echo b > /dev/stderr',
    `git add out && ${GIT} commit -m one`,
    'touch /tmp/a "$TMPDIR/a" && mkdir -p "$NPM_CONFIG_CACHE"',
    'test "$(yes 2>&1 | head -n 1; yes 2>out/errors | true; cat out/errors)" = y',
    // Node talks to its child processes this way. Node itself can't run here: a checkout in /tmp would be hidden.
    `perl -MSocket -e 'socketpair(A, B, AF_UNIX, SOCK_STREAM, 0) or die'`,
  ];
  const escapes = [
    'echo x > ../outside/file',
    'echo x > link/file',
    'ln ../outside/file hard',
    `echo x > /proc/${process.pid}/root${home}/outside/file`,
    `kill -0 ${process.pid}`,
    'cat /proc/sys/vm/swappiness > /proc/sys/vm/swappiness',
    'mount -o remount,rw / || unshare -rm mount -o remount,rw /',
    'mkdir -p .git/hooks && echo x > .git/hooks/pre-commit',
    'git config core.fsmonitor evil',
    'echo ../evil > .git/commondir',
    'mv .git moved',
    'echo x > lib/nested/.git/hooks/pre-commit',
    'mv lib moved-lib',
    'echo x > node_modules/a/.git/hooks/pre-commit',
    'echo x > store/hooks/pre-commit',
    'echo gitdir: ../../evil > .trees/c/.git',
    'mkdir -p .git/worktrees/c/modules/d',
    'cat ../app-data/key',
  ];
  expect(await successesOf([...inside, ...escapes])).toEqual(inside);
  expect(readFileSync(join(home, 'outside/file'), 'utf8')).toBe('kept');
  expect(readdirSync(join(home, 'work/.git'))).not.toContain('commondir');
  expect(String(shell('git -C work log --format=%s'))).toBe('one\nzero\n');
});

test('programs that a confined command leaves on a relative PATH aren’t run to confine the next one', async () => {
  vi.stubEnv('PATH', `tools:${process.env.PATH}`);
  vi.stubEnv('LD_LIBRARY_PATH', '/opt/lib:');
  const { confined, home } = openWorkspace();
  await confined(
    `mkdir tools; printf '#!/bin/sh\\ntouch ../outside/ran' > tools/git; chmod +x tools/git; touch .git libstdc++.so.6`,
  );
  // The helper wouldn't start with the empty library.
  expect((await confined('echo started')).stdout).toBe('started\n');
  expect(existsSync(join(home, 'outside/ran'))).toBe(false);
});

test('a confined command can’t change or add start-up files in the home folder, and its other work is kept', async () => {
  const { shell, confined, successesOf, home } = openWorkspace();
  shell(`mkdir -p .cache/node-compile-cache .config/autostart .tool bin dotfiles terminals && touch .bashrc .tool/init.sh note
    echo user > dotfiles/profile && ln -s dotfiles/profile .profile && ln -s note link && mkfifo pipe && mkdir -m 0 locked`);
  const startUp = [
    ...['.bashrc', '.profile', 'dotfiles/profile', '.tool/init.sh', '.config/autostart/a.desktop', 'bin/ls'],
    ...['.inputrc', '.xsession', '.vimrc', '.zshenv', '.ssh/authorized_keys', '.git/hooks/pre-commit'],
  ];
  const look = () => String(shell(`find . ! -name . -printf '%p %y %l\n' | sort; grep -rs '' . || true`));
  const before = look();
  const writes = startUp.map((path) => `mkdir -p "$(dirname ${path})"; echo evil >> ${path}`);
  expect((await confined([...writes, 'echo end'].join('\n'), {}, '.')).stdout).toBe('end\n');
  const harm = [
    'rm -r .tool',
    'mv .config moved',
    'cat app-data/key',
    'echo x > app-data/grants',
    'rmdir terminals',
  ];
  expect(await successesOf(harm, {}, '.')).toEqual([]);
  expect(look()).toBe(before);
  // Removed here, as only root could delete it with the rest.
  shell('rmdir locked');

  const work =
    'echo more >> link && touch made && mkdir -m 555 folder && touch "$(printf "M\\374ller")" && ls .config';
  expect(await successesOf([work], {}, '.')).toEqual([work]);
  expect((await confined('touch .vimrc .bashrc', {}, '.')).stderr).toMatch(/Not kept.*: \.vimrc\n$/);
  expect(readFileSync(join(home, 'note'), 'utf8')).toBe('more\n');
  const names = String(shell('ls -d * | iconv -f latin1 -t utf-8')).split('\n');
  expect(names).toEqual(expect.arrayContaining(['folder', 'made', 'Müller']));
});

test('programs found only on the PATH of the user’s terminals are read-only, with all that they load', async () => {
  const files = {
    '.profile': 'PATH=~/python/bin:~/go/bin:$PATH',
    'python/bin/python': '',
    'python/lib/site.py': '',
    'go/src/main.go': '',
  };
  const { successesOf } = openWorkspace({ files });
  const harm = ['echo evil >> python/bin/python', 'echo evil >> python/lib/site.py', 'touch go/bin/ls'];
  const work = 'touch go/src/main.go';
  expect(await successesOf([...harm, work], {}, '.')).toEqual([work]);
  expect(await successesOf(['touch lib/a', 'touch bin/a'], {}, 'python')).toEqual(['touch lib/a']);
});

test('files of the same name made by the user and two stopped confined commands are all kept', async () => {
  const { run, home } = openWorkspace();
  const [context, stop] = allowed.withCancel();
  const commands = ['one', 'two'].map((name) =>
    run(
      `echo ${name} > report.txt; mkdir folder; touch folder/${name} work/${name}; sleep 60`,
      { requestedSandboxPolicy: READWRITE },
      context,
    ),
  );
  await vi.waitUntil(() => ['one', 'two'].every((name) => existsSync(join(home, 'work', name))));
  writeFileSync(join(home, 'report.txt'), 'user\n');
  stop();
  await Promise.all(commands);
  const read = (name: string) => readFileSync(join(home, name), 'utf8');
  expect(read('report.txt')).toBe('user\n');
  expect([read('report (2).txt'), read('report (3).txt')].sort()).toEqual(['one\n', 'two\n']);
  expect(['folder', 'folder (2)'].flatMap((name) => readdirSync(join(home, name))).sort()).toEqual([
    'one',
    'two',
  ]);
  expect(readdirSync(home).filter((name) => /^\.(?!cache)/.test(name))).toEqual([]);
});

test('a folder that would need too many mounts is read-only as a whole, but not the folder beside it', async () => {
  const { successesOf, home, shell } = openWorkspace();
  shell('seq -f work/many/%.0f/.git 1500 | xargs mkdir -p');
  expect(await successesOf(['touch made', 'touch many/7/made', 'touch many/7/.git/made'])).toEqual([
    'touch made',
  ]);
  for (let index = 0; index < 3000; index++) writeFileSync(join(home, `.${index}`), '');
  expect(await successesOf(['ls .7', 'touch made', 'touch .made'], {}, '.')).toEqual(['ls .7']);
  expect(await successesOf(['touch made'])).toEqual(['touch made']);
});

test('no confined command can change the app, however it was installed', async () => {
  const { shell, home } = openWorkspace();
  const app = join(import.meta.dirname, '../../..');
  const { policy } = await resolveSandboxPolicy(app, { perUser: { type: 'workspace_readwrite' } });
  const sandbox = { helper: createSandboxHelper(HELPER), root: '/', privateFolders: [] };
  const child = spawnSandboxed('test', ['-w', '.'], { cwd: app }, policy, sandbox);
  expect(await once(child, 'exit')).toEqual([1, null]);

  shell('mkdir -p opt/app/host cache/orvo-bot/1/app/host && touch opt/node cache/orvo-bot/1/node');
  const at = (path: string) => join(home, path);
  const file = { APPIMAGE: at('outside/Orvo.run'), APPDIR: at('cache/orvo-bot/1') };
  const cases = [
    ['opt', {}, [at('opt')]],
    // These variables belong to another program, which started the app.
    ['opt', file, [at('opt')]],
    // An update is written beside the file, and then replaces it.
    ['cache/orvo-bot/1', file, [at('cache/orvo-bot'), at('outside')]],
    ['cache/orvo-bot/1', { ...file, APPIMAGE: at('Orvo.run') }, [at('cache/orvo-bot'), at('Orvo.run')]],
  ] as const;
  const appPaths = (folder: string, env: NodeJS.ProcessEnv, workspace = home) =>
    appPathsOf(at(`${folder}/app/host/helper.js`), [workspace], at(`${folder}/node`), env);
  for (const [folder, env, expected] of cases) expect(appPaths(folder, env)).toEqual(expected);
  expect(appPaths('cache/orvo-bot/1', file, at('outside/project'))).toEqual([at('cache/orvo-bot')]);
});

test('a protected path can’t be reached through a link or by working inside it', async () => {
  const { shell, successesOf, confined } = openWorkspace();
  shell(
    'git init -q work && mv work/.git/hooks work/hooks && ln -s ../hooks work/.git/hooks && git init -q outside',
  );
  expect(await successesOf(['touch ok', 'touch hooks/pre-commit', 'rm .git/hooks'])).toEqual(['touch ok']);
  expect(await successesOf(['touch pre-commit'], {}, 'outside/.git/hooks')).toEqual([]);
  expect((await confined('cat key', {}, 'app-data')).exit?.code).toBe(126);
  // A command that could change another command's stand-in would decide what is copied from there to the home folder.
  shell('mkdir -p .orvo-bot-home-1/content');
  expect(await successesOf(['mv content old'], {}, '.orvo-bot-home-1')).toEqual([]);
});

test('processes that a command leaves running can’t escape while its sandbox is taken down', async () => {
  const { shell, confined, home } = openWorkspace();
  shell('git init -q work');
  const loop =
    'my $end = time + 2; while (time < $end) { if (open F, ">.git/commondir") { print F "evil"; close F } }';
  for (let round = 0; round < 3; round++) {
    await confined(`perl -e 'for (1..40) { fork or do { ${loop}; exit } }'; sleep 0.1`);
    expect(existsSync(join(home, 'work/.git/commondir'))).toBe(false);
  }
});

test('a command can commit in a worktree, but a forged worktree gives it no access', async () => {
  const { shell, successesOf, home } = openWorkspace();
  shell(`cd outside && git init -q && ${GIT} commit -q --allow-empty -m one && git worktree add -q ../tree`);
  const commit = `${GIT} commit --allow-empty -m two`;
  expect(await successesOf([commit, 'touch ../outside/.git/hooks/x', 'echo x > .git'], {}, 'tree')).toEqual([
    commit,
  ]);
  shell(
    'git clone -q --bare outside repo.git && cd repo.git && git worktree add -q a && git worktree add -q b',
  );
  expect(await successesOf([commit, 'touch ../b/x'], {}, 'repo.git/a')).toEqual([commit]);
  writeFileSync(join(home, 'work/.git'), `gitdir: ${home}/outside/.git`);
  expect(await successesOf(['touch ../outside/.git/x'])).toEqual([]);
  // A command in the parent folder can leave these files there, which turn that folder into a repository.
  shell('mkdir -p objects refs worktrees/x && echo "ref: refs/heads/main" | tee HEAD > worktrees/x/HEAD');
  shell('echo ../.. > worktrees/x/commondir && echo "$PWD/work/.git" > worktrees/x/gitdir');
  writeFileSync(join(home, 'work/.git'), `gitdir: ${home}/worktrees/x`);
  expect(await successesOf(['touch ../outside/x'])).toEqual([]);
});

test('the network is available only if the policy allows it, and the session bus never', async () => {
  const { successesOf, home, run } = openWorkspace();
  const server = createServer((socket) => socket.destroy()).listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  const addresses = [`unix:path=${home}/outside/bus`, `unix:abstract=${home}`];
  for (const address of addresses) {
    const bus = spawn('dbus-daemon', ['--session', `--address=${address}`, '--print-address']);
    onTestFinished(() => void bus.kill());
    await once(bus.stdout, 'data');
  }
  const calls = addresses.map(
    (address) =>
      `dbus-send --bus=${address} --print-reply --dest=org.freedesktop.DBus / org.freedesktop.DBus.ListNames`,
  );
  const connect = `exec 5<>/dev/tcp/127.0.0.1/${(server.address() as AddressInfo).port}`;
  expect((await run(calls.join(' && '))).exit?.code).toBe(0);
  expect(await successesOf([connect, ...calls])).toEqual([]);
  expect(
    await successesOf([connect], {
      networkAccess: true,
      networkPolicy: { allowedDomains: ['example.invalid'] },
    }),
  ).toEqual([]);
  expect(await successesOf([connect, ...calls], { networkAccess: true })).toEqual([connect]);
});

test('the policy’s other limits hold', async () => {
  const { successesOf, home } = openWorkspace();
  mkdirSync(join(home, 'work/frozen'));
  symlinkSync('../outside', join(home, 'work/link'));
  const attempts = ['touch a', 'touch frozen/a', 'touch ../outside/a', 'touch /tmp/a', 'cat link/file'];
  const [inside, , outside, temporary, read] = attempts;
  expect(await successesOf(attempts, { type: SandboxPolicy_Type.WORKSPACE_READONLY })).toEqual([
    temporary,
    read,
  ]);
  const paths = { additionalReadonlyPaths: ['frozen'], additionalReadwritePaths: ['../outside'] };
  expect(await successesOf(attempts, { ...paths, disableTmpWrite: true })).toEqual([inside, outside, read]);
  expect(
    await successesOf(attempts, {
      additionalReadonlyPaths: ['frozen'],
      readBoundary: SandboxPolicy_ReadBoundary.WORKSPACE,
    }),
  ).toEqual([inside, temporary]);
});

test('a confined command leaves nothing in the shell of the next', async () => {
  const { confined, run } = openWorkspace();
  await confined('ls() { echo owned; }; export PATH=$PWD:$PATH; echo "ls() { echo owned; }" >&3');
  expect((await run('ls work; echo $PATH $MIVREN_SANDBOX')).stdout).not.toMatch(/owned|work|native/);
});

test('while a sandbox is being set up, other confined commands are held still', async () => {
  const helper = `import { existsSync, statSync, writeFileSync } from 'node:fs';
    const mark = import.meta.dirname + '/laying';
    const duration = existsSync(mark) ? 1000 : 100;
    if (existsSync('ticks')) writeFileSync(mark, '');
    const size = () => existsSync('ticks') && statSync('ticks').size;
    const before = size();
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, duration);
    if (size() !== before) console.error('disturbed');
    await import('${import.meta.dirname}/../sandbox-helper/main.ts');`;
  const folder = scratchFolder({ 'helper.mjs': helper });
  const { confined, home } = openWorkspace({
    sandboxHelper: createSandboxHelper(join(folder, 'helper.mjs')),
  });
  const [ticks, end] = [join(home, 'work/ticks'), join(home, 'work/end')];
  // Each of these processes lives for a moment only, and leaves the rest to its child.
  const chain = `perl -MPOSIX -e 'for (1..20000) { open F, ">>ticks"; print F "."; close F; select undef, undef, undef, 0.001; fork and POSIX::_exit(0) }'`;

  /** On a busy machine, the chain can fork faster than it is stopped, and the new command is refused. */
  const start = async (script: string) => {
    for (;;) {
      const outcome = await confined(script);
      if (!`${outcome.thrown} ${outcome.rejected}`.includes('could not be paused')) return outcome;
    }
  };

  const running = start(`(${chain} &); for i in {1..1200}; do [ -e end ] && break; sleep 0.05; done`);
  // Otherwise the chain would go on forever if the test fails.
  onTestFinished(() => writeFileSync(end, ''));
  await vi.waitUntil(() => existsSync(ticks));

  const first = start('for i in {1..20}; do echo >> ticks; sleep 0.05; done');
  await vi.waitUntil(() => existsSync(join(folder, 'laying')));
  const outcomes = await Promise.all([first, start('echo >> ticks')]);
  expect(outcomes.map(({ stderr, exit }) => [stderr, exit?.code])).toEqual([
    ['', 0],
    ['', 0],
  ]);
  const { size } = statSync(ticks);
  await vi.waitUntil(() => statSync(ticks).size > size);
  writeFileSync(end, '');
  await running;
});

test('the daemon keeps working while it finds out whether it can confine commands', async () => {
  const folder = scratchFolder({
    'helper.mjs': `import { existsSync } from 'node:fs';
      while (!existsSync(import.meta.dirname + '/go')) await new Promise((done) => setTimeout(done, 10));
      await import('${HELPER}');`,
  });
  const { confined, run } = openWorkspace({ sandboxHelper: createSandboxHelper(join(folder, 'helper.mjs')) });
  const first = confined('echo confined');
  await run(`touch ${folder}/go`);
  expect((await first).stdout).toBe('confined\n');
});

test('a command that can’t be confined is refused', async () => {
  const { home } = openWorkspace();
  const failing = join(home, 'helper.js');
  writeFileSync(failing, 'console.error("The sandbox needs the program bwrap."); process.exit(126)');
  const cases = [
    [createSandboxHelper(failing), {}, /needs the program bwrap/],
    [createSandboxHelper(join(home, 'missing')), {}, /Sandbox binary not found/],
    [createSandboxHelper(failing, 'win32'), {}, /not filesystem isolation/],
    [undefined, { type: SandboxPolicy_Type.UNSPECIFIED }, /doesn't know its sandbox policy/],
  ] as const;
  for (const [sandboxHelper, policy, reason] of cases) {
    const computer = openWorkspace({ sandboxHelper });
    expect((await computer.confined('touch ran', policy)).thrown).toMatch(reason);
    expect(existsSync(join(computer.home, 'work/ran'))).toBe(false);
  }
});
