import type { RequestContext } from '../exec/context.ts';
import type { ShellDecision } from '../exec/shellDecision.ts';
import type { Sandbox } from '../sandbox/spawnSandboxed.ts';

export type OutputStream = 'stdout' | 'stderr';

/** A run is either `blocked`, or `started`, any amount of `output`, and `exit`. */
export type TerminalEvent =
  | { kind: 'blocked'; reason: string }
  | { kind: 'started'; pid: number }
  | { kind: 'output'; stream: OutputStream; text: string }
  | { kind: 'exit'; code: number; cwd: string; aborted: boolean; timedOut: boolean };

export interface RunOptions {
  /** Working folder; by default the one in which the last command ended. */
  cwd?: string;
  /** Ends the command with all that it has started. */
  signal: AbortSignal;
  timeoutMs?: number | undefined;
  /** Whether jobs that the command leaves behind with `&` live on. */
  keepBackgroundJobs: boolean;
  sandbox: Sandbox;
  /** Asked after all slow work. The command starts in the same turn as the answer. */
  admit(): Promise<ShellDecision>;
}

/** Behaves like the user's own shell, and carries its state from one command to the next. */
export interface TerminalExecutor {
  getCwd(): Promise<string>;
  /** Starts from this one's state, and goes its own way from there. */
  clone(cwd?: string): TerminalExecutor;
  execute(context: RequestContext, command: string, options: RunOptions): AsyncIterable<TerminalEvent>;
}

export interface ShellState {
  cwd: string;
  /** The shell's dumped state. Only the dialect that dumped it can read it. */
  state: string;
}

export interface ShellRun extends ShellState {
  command: string;
  commandId: string;
  /** Names of the variables with which the shell is started. */
  inheritedNames: string[];
  /** Where the shell dumps its state after the command. */
  dump: { kind: 'none' } | { kind: 'descriptor' } | { kind: 'file'; path: string };
}

/** What differs between shells. */
export interface ShellDialect {
  program: string;
  /** Make the shell run the script on its standard input, where `ps` doesn't show it and no length limit applies. */
  args: readonly string[];
  /** For shells that can't write to descriptor 3. */
  dumpsToFile: boolean;
  /** A script that is cut short must run nothing. */
  script(run: ShellRun): string;
  /** The folder is empty when the shell couldn't tell it. */
  readDump(text: string): ShellState | undefined;
  afterRun?(
    context: RequestContext,
    run: { dump: string; spawnedAt: number; exitedAt: number; cleanupMs: number },
  ): void;
}
