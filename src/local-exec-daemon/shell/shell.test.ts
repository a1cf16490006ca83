import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { createRequestContext } from '../exec/context.ts';
import { allowed, openComputer, sleepersOf, uniqueSeconds } from '../exec/testing/testComputer.ts';
import { INSECURE_NONE } from '../sandbox/sandboxPolicy.ts';
import { daemonSandboxHelper } from '../sandbox/support.ts';
import { initBashState } from './bash.ts';
import { createFallbackEncodingResolver } from './decoding/fallbackEncoding.ts';
import { ReplacementCharCounter } from './decoding/replacementChars.ts';
import { createStreamDecoder } from './decoding/streamDecoder.ts';
import { quotePowerShellLiteral } from './powershell/commandBlock.ts';
import { recordPowerShellPhaseTimings } from './powershell/phaseTimings.ts';
import { powerShellDialect } from './powershell/powerShell.ts';
import type { TerminalExecutor } from './terminal.ts';
import { createTerminalExecutor } from './terminalExecutor.ts';
import { findZsh } from './userShell.ts';

async function outputOf(terminal: TerminalExecutor, command: string): Promise<string> {
  const events = terminal.execute(allowed, command, {
    signal: allowed.signal,
    keepBackgroundJobs: false,
    sandbox: { helper: daemonSandboxHelper(), root: '/', privateFolders: [] },
    admit: async () => ({ kind: 'allow', policy: INSECURE_NONE }),
  });
  return (await Array.fromAsync(events)).map((event) => (event.kind === 'output' ? event.text : '')).join('');
}

test('a start-up file that blocks is killed, and commands run without its state', async () => {
  const time = uniqueSeconds();
  openComputer({ files: { '.bash_profile': `export A=set; sleep ${time}` } });
  const terminal = await initBashState({}, { timeoutMs: 500 });
  expect(await outputOf(terminal, 'echo "$A|$PWD"')).toBe(`|${process.cwd()}\n`);
  await expect.poll(() => sleepersOf(time)).toBe(0);
});

test('the state of a start-up file is read even if its background job keeps the output open', async () => {
  openComputer({ files: { '.bash_profile': 'sleep 300 & export JOB=$!' } });
  const terminal = await initBashState({}, { closeGraceMs: 200 });
  expect(await outputOf(terminal, 'kill $JOB && echo ended')).toBe('ended\n');
});

test.runIf(existsSync(findZsh(undefined)))(
  'zsh keeps its last state if it can’t save a new one; zsh-light needs no other programs',
  async () => {
    openComputer({ files: { '.zshrc': 'export A=rc' } });
    const [full, light] = ['zsh', 'zsh-light'].map((userTerminalHint) =>
      createTerminalExecutor({ userTerminalHint }),
    );
    expect(await outputOf(full!, 'export A=$A+ PATH=/none')).toBe(
      'Shell state not saved: base64 is not on PATH\n',
    );
    expect(await outputOf(light!, 'export A=$A+ PATH=/none')).toBe('');
    expect([await outputOf(full!, 'echo $A'), await outputOf(light!, 'echo $A')]).toEqual(['rc\n', 'rc+\n']);
  },
);

test('no text can break out of its quotes in a PowerShell script', () => {
  expect(quotePowerShellLiteral("a'b\u2019c")).toBe("'a''b\u2019\u2019c'");
  const base64 = (text: string) => Buffer.from(text).toString('base64');
  const dialect = powerShellDialect('pwsh');
  const dump = dialect.readDump(
    `__MIVREN_POWERSHELL_STATE_START__\n${base64("C:\\it's")}\n${base64('A')} ${base64("'; evil\n")}\n__MIVREN_POWERSHELL_STATE_END__`,
  );
  const run = {
    ...dump!,
    command: '}; evil; {',
    commandId: '1',
    inheritedNames: [],
    dump: { kind: 'none' } as const,
  };
  const script = Buffer.from(dialect.script(run), 'base64').toString();
  expect(script).toContain("-LiteralPath 'C:\\it''s'");
  expect(script.replace(/'[^']*'/g, '')).not.toContain('evil');
});

test.each([
  [20, ['process', 'cleanup', 'start', 'restore', 'command', 'dump']],
  [5, ['process', 'cleanup']],
])(
  'PowerShell’s own timings are reported only if none is negative (restored at %i)',
  (restoredAt, phases) => {
    const observe = vi.fn();
    const context = createRequestContext('test', { ...allowed.instruments, observe });
    const script = { majorVersion: 5, startedAt: 10, restoredAt, commandDoneAt: 30 };
    recordPowerShellPhaseTimings(context, {
      spawnedAt: 0,
      exitedAt: 40,
      cleanupMs: 1,
      executable: 'pwsh',
      perLineStateDump: false,
      script,
    });
    expect(observe.mock.calls.map((call) => call[2])).toEqual(
      phases.map((phase) => ({ phase, shell_kind: 'powershell51', dump_mode: 'single_write' })),
    );
  },
);

test('code pages are read on Windows only, and a failed read is retried up to a limit', async () => {
  const read = vi.fn(() => Promise.reject(new Error('no')));
  expect(createFallbackEncodingResolver('linux', read).pages()).toBe('none');
  const resolver = createFallbackEncodingResolver('win32', read);
  expect(resolver.pages()).toBe('pending');
  for (let use = 0; use < 5; use++) await resolver.settled().then(resolver.current);
  expect([resolver.pages(), read.mock.calls.length]).toEqual(['none', 3]);
});

test.each([
  ['866', ['8f e0 a8 a2 a5 e2'], 'Привет'],
  ['866', ['d0', '9f d1 80 ff'], 'Пр\ufffd'],
  ['932', ['41', '93 fa 96', '7b'], 'A日本'],
  ['65001', ['41 ff'], 'A\ufffd'],
])('under code page %s, %j reads as %s', async (oemcp, chunks, text) => {
  const resolver = createFallbackEncodingResolver('win32', async () => ({ oemcp }));
  await resolver.settled();
  const decoder = createStreamDecoder(resolver.current());
  const decoded =
    chunks.map((hex) => decoder.write(Buffer.from(hex.replaceAll(' ', ''), 'hex'))).join('') + decoder.end();
  expect(decoded).toBe(text);
  const counter = new ReplacementCharCounter();
  counter.note('stdout', '');
  counter.note('stderr', decoded);
  expect(counter.labels({ stdout: 'utf8', stderr: decoder.branch() }, resolver.pages())).toMatchObject([
    { stream: 'stderr', outcome: text.includes('\ufffd') ? 'damaged' : 'clean' },
  ]);
});
