import { spawn, type SpawnOptions } from 'node:child_process';
import { once } from 'node:events';
import { errorMessage } from '../../foundation/errors/errorText.ts';

interface FailedRun {
  /** Null when a signal ended the process. */
  exitCode: number | null;
  command: string;
  args: readonly string[];
  stdout: string;
  stderr: string;
}

/** Holds the user's data: never log or report it. */
class SpawnError extends Error implements FailedRun {
  override readonly name = 'SpawnError';
  readonly exitCode;
  readonly code;
  readonly command;
  readonly args;
  readonly stdout;
  readonly stderr;

  constructor(message: string, run: FailedRun) {
    super(message);
    this.exitCode = run.exitCode;
    this.code = run.exitCode;
    this.command = run.command;
    this.args = run.args;
    this.stdout = run.stdout;
    this.stderr = run.stderr;
  }
}

type RunOptions = Pick<SpawnOptions, 'cwd' | 'env' | 'signal' | 'timeout'>;

/** Runs a process to its end and keeps all that it prints, so it is for programs that print little. */
export function spawnPromise(
  command: string,
  args: readonly string[],
  options: RunOptions & { split: true },
): Promise<[stdout: string, stderr: string]>;
export function spawnPromise(command: string, args: readonly string[], options?: RunOptions): Promise<string>;
export async function spawnPromise(
  command: string,
  args: readonly string[],
  { split = false, ...options }: RunOptions & { split?: boolean } = {},
): Promise<string | [string, string]> {
  let stdout = '';
  let stderr = '';
  let child;
  try {
    child = spawn(command, args, { ...options, stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
    child.stdout.setEncoding('utf8').on('data', (text: string) => (stdout += text));
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      stderr += text;
      if (!split) stdout += text;
    });
    await once(child, 'close');
  } catch (error) {
    throw new Error(`${stdout}\n${errorMessage(error)}`, { cause: error });
  }
  const { exitCode, signalCode } = child;
  if (exitCode === 0) return split ? [stdout, stderr] : stdout;
  throw new SpawnError(`${stdout}\nProcess ended with ${signalCode ?? `exit code ${exitCode}`}`, {
    exitCode,
    command,
    args,
    stdout,
    stderr,
  });
}
