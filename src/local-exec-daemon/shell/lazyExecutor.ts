import { lazy } from '../../foundation/lazy.ts';
import { raceWithAbort } from '../../foundation/timing/abort.ts';
import type { RequestContext } from '../exec/context.ts';
import type { RunOptions, TerminalEvent, TerminalExecutor } from './terminal.ts';

/** Leaves the user's start-up files unread until the first command. */
export class LazyTerminalExecutor implements TerminalExecutor {
  readonly getExecutor: () => Promise<TerminalExecutor>;

  constructor(initialize: () => Promise<TerminalExecutor>) {
    this.getExecutor = lazy(async () => initialize());
  }

  async getCwd(): Promise<string> {
    return (await this.getExecutor()).getCwd();
  }

  clone(cwd?: string): TerminalExecutor {
    return new LazyTerminalExecutor(async () => (await this.getExecutor()).clone(cwd));
  }

  async *execute(
    context: RequestContext,
    command: string,
    options: RunOptions,
  ): AsyncIterable<TerminalEvent> {
    using _span = context.instruments.openSpan('LazyTerminalExecutor.execute');
    const executor = await raceWithAbort('shell-state', options.signal, this.getExecutor);
    yield* executor.execute(context, command, options);
  }
}
