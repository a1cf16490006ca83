import { randomUUID } from 'node:crypto';
import { commandEnvironment } from '../exec/commandEnvironment.ts';
import type { RequestContext } from '../exec/context.ts';
import type { Sandbox } from '../sandbox/spawnSandboxed.ts';
import { decodeOutput } from './decoding/decodeOutput.ts';
import { returnOutputPipes, takeOutputPipes } from './outputPipes.ts';
import { startShell } from './shellProcess.ts';
import { collectDump, newDumpFile } from './stateDump.ts';
import type {
  RunOptions,
  ShellDialect,
  ShellRun,
  ShellState,
  TerminalEvent,
  TerminalExecutor,
} from './terminal.ts';

/** Variables that keep commands from paging and from asking for a password: nobody is there. */
const FIXED_ADDITIONS = {
  TERM: 'dumb',
  NO_COLOR: '1',
  PAGER: 'cat',
  GIT_PAGER: 'cat',
  GIT_TERMINAL_PROMPT: '0',
};

const MOST_NAMES = 10;

export const shellEnvironment = (extra: Record<string, string> = {}): Record<string, string> => ({
  ...commandEnvironment(),
  ...FIXED_ADDITIONS,
  ...extra,
});

function tellDropped(names: string[]): string {
  const more = names.length > MOST_NAMES ? ', …' : '';
  return `Not kept, since a confined command can't add hidden entries to the home folder: ${names.slice(0, MOST_NAMES).join(', ')}${more}\n`;
}

/** Runs each command in a new shell, which restores the state that the one before it dumped. */
export class StatefulTerminal implements TerminalExecutor {
  readonly #dialect: ShellDialect;
  readonly #env: Record<string, string>;
  #current: ShellState;

  constructor(dialect: ShellDialect, initial: ShellState, env: Record<string, string>) {
    this.#dialect = dialect;
    this.#current = initial;
    this.#env = env;
  }

  async getCwd(): Promise<string> {
    return this.#current.cwd;
  }

  clone(cwd = this.#current.cwd): TerminalExecutor {
    return new StatefulTerminal(this.#dialect, { ...this.#current, cwd }, this.#env);
  }

  async *execute(
    context: RequestContext,
    command: string,
    options: RunOptions,
  ): AsyncIterable<TerminalEvent> {
    // A shell drops this character, and would run something other than what the user has read.
    if (command.includes('\0')) throw new Error("A command can't hold a null character.");
    const dialect = this.#dialect;
    const pipes = await takeOutputPipes();

    const decision = await options.admit().catch((error: unknown) => {
      returnOutputPipes(pipes);
      throw error;
    });
    if (decision.kind === 'block') {
      returnOutputPipes(pipes);
      return yield { kind: 'blocked', reason: decision.reason };
    }
    const { policy } = decision;
    const run: ShellRun = {
      command,
      commandId: randomUUID(),
      inheritedNames: Object.keys(this.#env),
      cwd: options.cwd ?? this.#current.cwd,
      state: this.#current.state,
      // A function or a PATH that a confined command left behind would run in the next unconfined one.
      dump:
        policy.type !== 'insecure_none'
          ? { kind: 'none' }
          : dialect.dumpsToFile
            ? newDumpFile()
            : { kind: 'descriptor' },
    };
    const spawnedAt = Date.now();
    let droppedNames: string[] = [];
    const sandbox: Sandbox = { ...options.sandbox, onDropped: (names) => (droppedNames = names) };
    const shell = await startShell({ ...options, sandbox, dialect, run, env: this.#env, policy, pipes });

    const dumped = collectDump(run.dump, shell.dump, shell.exited);
    const output = decodeOutput(context, shell.output);
    let keepsJobs = false;
    try {
      yield { kind: 'started', pid: shell.pid };
      yield* output;
      const { code, exitedAt } = await shell.exited;
      const dump = await dumped;
      shell.release();
      const interruption = await shell.interruption();
      const left = interruption ? undefined : dialect.readDump(dump);
      const cwd = left?.cwd || run.cwd;
      this.#current = { cwd, state: left?.state ?? this.#current.state };
      if (droppedNames.length > 0)
        yield { kind: 'output', stream: 'stderr', text: tellDropped(droppedNames) };
      dialect.afterRun?.(context, { dump, spawnedAt, exitedAt, cleanupMs: Date.now() - exitedAt });
      keepsJobs = options.keepBackgroundJobs;
      yield {
        kind: 'exit',
        code,
        cwd,
        aborted: interruption !== undefined,
        timedOut: interruption === 'timed-out',
      };
    } finally {
      output.close();
      shell.release();
      if (!keepsJobs) await shell.end();
    }
  }
}
