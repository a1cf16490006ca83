import { once } from 'node:events';
import { constants } from 'node:os';
import { Readable } from 'node:stream';
import { onAbort } from '../../foundation/timing/abort.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { COMMAND_ID_VARIABLE, endProcessTree } from '../exec/processTree.ts';
import { untilAllAreConfined } from '../sandbox/holdStill.ts';
import type { SandboxPolicy } from '../sandbox/sandboxPolicy.ts';
import { spawnCommand } from '../sandbox/spawnCommand.ts';
import { type Pipe, readerOf, returnOutputPipes } from './outputPipes.ts';
import { readOutput } from './readOutput.ts';
import type { OutputStream, RunOptions, ShellDialect, ShellRun } from './terminal.ts';

interface ShellLaunch extends Pick<RunOptions, 'signal' | 'timeoutMs' | 'sandbox'> {
  dialect: ShellDialect;
  run: ShellRun;
  env: NodeJS.ProcessEnv;
  policy: SandboxPolicy;
  /** `startShell` takes them over, whatever happens. */
  pipes: [Pipe, Pipe] | undefined;
}

export interface ShellProcess {
  pid: number;
  output: Record<OutputStream, AsyncIterable<Buffer>>;
  dump: AsyncIterable<Buffer> | undefined;
  exited: Promise<{ code: number; exitedAt: number }>;
  /** Why the process was ended from outside. Resolves once all that it started is gone too. */
  interruption(): Promise<'cancelled' | 'timed-out' | undefined>;
  /** Ends the whole tree. */
  end(): Promise<void>;
  /** From now on the process no longer ends with the signal or the time limit. */
  release(): void;
}

/** Spawns before its first `await`, so in the caller's turn. */
export async function startShell({
  dialect,
  run,
  env,
  policy,
  pipes,
  signal,
  timeoutMs,
  sandbox,
}: ShellLaunch): Promise<ShellProcess> {
  const hasDescriptor = run.dump.kind === 'descriptor';
  let child;
  try {
    const options = {
      cwd: run.cwd,
      env: { ...env, [COMMAND_ID_VARIABLE]: run.commandId },
      detached: process.platform !== 'win32',
    };
    signal.throwIfAborted();
    child = spawnCommand(
      dialect.program,
      dialect.args,
      {
        ...options,
        stdio: [
          'pipe',
          pipes?.[0].write ?? 'pipe',
          pipes?.[1].write ?? 'pipe',
          hasDescriptor ? 'pipe' : 'ignore',
        ],
      },
      policy,
      undefined,
      sandbox,
    );
    if (child.pid === undefined) throw (await once(child, 'error'))[0];
  } catch (error) {
    returnOutputPipes(pipes);
    throw error;
  }

  const exited = new Promise<{ code: number; exitedAt: number }>((resolve) =>
    child.once('exit', (code, killedBy) =>
      resolve({ code: code ?? 128 + constants.signals[killedBy ?? 'SIGKILL'], exitedAt: Date.now() }),
    ),
  );
  // The exit already tells when a shell has ended before it read its script.
  child.stdin?.on('error', () => {});
  const giveScript = () => child.stdin?.end(dialect.script(run));
  if (policy.type === 'insecure_none') giveScript();
  else void untilAllAreConfined().then(giveScript);

  let ending: Promise<void> | undefined;
  let interruptedBy: 'cancelled' | 'timed-out' | undefined;
  const end = () => (ending ??= endProcessTree(child, run.commandId));
  const interrupt = (reason: typeof interruptedBy) => () => {
    interruptedBy ??= reason;
    void end();
  };
  const cancellation = onAbort(signal, interrupt('cancelled'));
  const timeLimit =
    timeoutMs === undefined
      ? undefined
      : createDelayPolicy({ name: 'shell-time-limit', delayMs: timeoutMs }).arm(interrupt('timed-out'));
  void exited.then(() => timeLimit?.dispose());

  const [stdout, stderr] = pipes ? pipes.map(readerOf) : [child.stdout, child.stderr];
  const dump = child.stdio[3];
  return {
    pid: child.pid,
    output: { stdout: readOutput(stdout!, exited), stderr: readOutput(stderr!, exited) },
    dump: dump instanceof Readable ? readOutput(dump, exited) : undefined,
    exited,
    end,
    interruption: async () => ending?.then(() => interruptedBy),
    release: () => cancellation.dispose(),
  };
}
