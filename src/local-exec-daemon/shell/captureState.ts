import type { ChildProcess } from 'node:child_process';
import { Socket } from 'node:net';
import type { Handle } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { log } from '../exec/log.ts';
import { killProcessGroup } from '../exec/processTree.ts';
import { INSECURE_NONE } from '../sandbox/sandboxPolicy.ts';
import { noteTerminalPath } from '../sandbox/programFolders.ts';
import { spawnCommand } from '../sandbox/spawnCommand.ts';
import { afterStateMarker, lineBeforeStateMarker, MOST_DUMP_BYTES, STATE_MARKER } from './stateDump.ts';
import { shellEnvironment, StatefulTerminal } from './statefulTerminal.ts';
import type { ShellDialect, TerminalExecutor } from './terminal.ts';

const CLOSE_GRACE_MS = 500;
const TIMEOUT_MS = 15_000;

export interface ShellOptions {
  env?: Record<string, string> | undefined;
  userTerminalHint?: string | undefined;
  signal?: AbortSignal;
}

export interface WaitOptions {
  closeGraceMs?: number;
  timeoutMs?: number;
}

interface LoginShell {
  shellName: string;
  dialect: ShellDialect;
  flags: string[];
  /** Defines the dump function. */
  prelude: string;
  dumpFunction: string;
}

export interface StateInit {
  outcome: 'closed' | 'exit_without_close' | 'timed_out';
  stdout: string;
}

/** Runs the user's start-up files once, as a terminal would. */
export function captureState(
  { flags, prelude, dumpFunction, ...shell }: LoginShell,
  options: ShellOptions,
  wait: WaitOptions,
): Promise<TerminalExecutor> {
  const script = `${prelude} builtin printf '%s\\n${STATE_MARKER}\\n' "$PATH"; ${dumpFunction}`;
  return terminalFromDump({ ...shell, args: [...flags, '-ilc', script] }, options, wait);
}

/** Whatever goes wrong, commands can still run: in the daemon's folder, and with no state. */
export async function terminalFromDump(
  { shellName, dialect, args }: Pick<LoginShell, 'shellName' | 'dialect'> & { args: string[] },
  options: ShellOptions,
  wait: WaitOptions,
): Promise<TerminalExecutor> {
  const env = shellEnvironment(options.env);
  const warn = (error: unknown) =>
    log.warn(
      `[shell-exec] ${shellName} state init spawn failed; falling back to empty state: ${errorMessage(error)}`,
    );
  let stdout = '';
  try {
    const child = spawnCommand(
      dialect.program,
      args,
      { env, stdio: ['ignore', 'pipe', 'ignore'], detached: process.platform !== 'win32' },
      INSECURE_NONE,
      options.signal,
    ).on('error', warn);
    ({ stdout } = await awaitShellStateInit(child, shellName, wait.closeGraceMs, wait.timeoutMs));
  } catch (error) {
    warn(error);
  }
  noteTerminalPath(lineBeforeStateMarker(stdout));
  const dump = dialect.readDump(afterStateMarker(stdout));
  return new StatefulTerminal(dialect, { cwd: dump?.cwd || process.cwd(), state: dump?.state ?? '' }, env);
}

/** Never rejects. */
function awaitShellStateInit(
  child: ChildProcess,
  shellName: string,
  closeGraceMs = CLOSE_GRACE_MS,
  timeoutMs = TIMEOUT_MS,
): Promise<StateInit> {
  const { promise, resolve } = Promise.withResolvers<StateInit>();
  const chunks: Buffer[] = [];
  let size = 0;
  let timer: Handle | undefined;

  const onData = (chunk: Buffer) => {
    if ((size += chunk.length) <= MOST_DUMP_BYTES) chunks.push(chunk);
  };
  const onClose = () => finish('closed');
  const onExit = () =>
    arm(closeGraceMs, () => {
      log.warn(
        `[shell-exec] ${shellName} state init exited but its stdio did not close within ${closeGraceMs}ms; a startup file left a background process holding the output pipe. Proceeding with the dump received so far.`,
      );
      finish('exit_without_close');
    });
  function arm(delayMs: number, run: () => void) {
    timer?.dispose();
    if (delayMs > 0) timer = createDelayPolicy({ name: 'shell-state-capture', delayMs }).arm(run);
  }
  function finish(outcome: StateInit['outcome']) {
    timer?.dispose();
    child.off('exit', onExit).off('close', onClose);
    child.stdout?.off('data', onData).resume();
    if (child.stdout instanceof Socket) child.stdout.unref();
    resolve({ outcome, stdout: Buffer.concat(chunks).toString() });
  }

  child.stdout?.on('data', onData);
  child.on('exit', onExit).on('close', onClose);
  arm(timeoutMs, () => {
    log.warn(
      `[shell-exec] ${shellName} state init did not exit within ${timeoutMs}ms; a startup file is blocking. Killing it and falling back to an empty state.`,
    );
    killProcessGroup(child);
    finish('timed_out');
  });
  return promise;
}
