import { rmSync } from 'node:fs';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import type { TerminalEvent } from '../../shell/terminal.ts';
import type { RequestContext } from '../context.ts';
import { log } from '../log.ts';
import type { OutputFile, OutputFiles } from '../../shell/outputFiles.ts';
import type { ShellCommand, ShellExecutor } from './shellExecutor.ts';

const MOST_RUNNING = 32;

export type BackgroundStart =
  | { kind: 'started'; shell: { shellId: number; pid: number; outputPath: string } }
  | { kind: 'blocked'; reason: string };

/** The commands that outlive their requests. Each writes to a file of its own. */
export class BackgroundShells {
  readonly #shell: ShellExecutor;
  readonly #outputFiles: OutputFiles;
  readonly #running = new Map<AbortController, Promise<void>>();

  constructor(shell: ShellExecutor, outputFiles: OutputFiles) {
    this.#shell = shell;
    this.#outputFiles = outputFiles;
  }

  /** The request can cancel the command until it has started. */
  async start(
    context: RequestContext,
    command: Omit<ShellCommand, 'signal' | 'isBackground'>,
  ): Promise<BackgroundStart> {
    if (this.#running.size >= MOST_RUNNING)
      throw new Error(`${MOST_RUNNING} commands are running in the background already.`);
    // Made first: a command whose output has nowhere to go must not start.
    const file = this.#outputFiles.create(context.owner);
    const life = new AbortController();
    const cancellation = onAbort(context.signal, () => life.abort());
    const start = Promise.withResolvers<BackgroundStart>();
    const events = this.#shell.execute(context, { ...command, signal: life.signal, isBackground: true });
    this.#running.set(
      life,
      record(events, file, start).finally(() => this.#running.delete(life)),
    );
    return start.promise.finally(() => cancellation.dispose());
  }

  async close(): Promise<void> {
    for (const life of this.#running.keys()) life.abort();
    await Promise.all(this.#running.values());
  }
}

async function record(
  events: AsyncIterable<TerminalEvent>,
  file: OutputFile,
  start: PromiseWithResolvers<BackgroundStart>,
): Promise<void> {
  let hasStarted = false;
  let lastLine: string | undefined;
  try {
    for await (const event of events) {
      if (event.kind === 'output') file.append(event.text);
      else if (event.kind === 'exit')
        lastLine = `[${event.aborted ? 'Stopped' : 'Ended'} with exit code ${event.code}]`;
      else if (event.kind === 'blocked') start.resolve(event);
      else {
        hasStarted = true;
        start.resolve({
          kind: 'started',
          shell: { shellId: file.id, pid: event.pid, outputPath: file.path },
        });
      }
    }
  } catch (error) {
    if (hasStarted)
      log.warn('[shell-exec] lost the output of a background command', { error: errorLogTag(error) });
    start.reject(error);
  }
  attemptSync(() => {
    file.close(lastLine);
    if (!hasStarted) rmSync(file.path);
  });
}
