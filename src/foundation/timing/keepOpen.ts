import type { Handle } from '../clock.ts';
import { onAbort } from './abort.ts';
import type { RetryPolicy } from './retry.ts';

/** One period in which the line is open, or is being opened. */
export interface OpenTurn {
  /** Aborts with `end`, and when the line is no longer kept. */
  signal: AbortSignal;
  /** The other side is there: the waits begin anew with the shortest. */
  noteAnswered(): void;
  /** Gives this turn up, as when the other side has fallen silent. The next follows after the wait. */
  end(): void;
}

/** Final when disposed. */
export interface KeptLine extends Handle {
  /** There is reason to try at once: a wait ends now, and a turn that is open is followed by no wait. */
  wake(): void;
  /** Settles once there will be no further turn. */
  readonly ended: Promise<void>;
}

/**
 * Keeps a stream, a socket or a long poll open: serves it, waits when it has ended or failed, and begins anew.
 * `serve` settles when its line has closed, at the latest when its signal aborts. With `over` it says that no other
 * turn is wanted. Its failures are dropped, so it reports those that somebody should know of.
 */
export function keepOpen(
  backoff: Pick<RetryPolicy, 'schedule'>,
  serve: (turn: OpenTurn) => Promise<'over' | void>,
): KeptLine {
  const lifetime = new AbortController();
  let waking = new AbortController();

  const run = async () => {
    for (let attempt = 1; !lifetime.signal.aborted; attempt++) {
      waking = new AbortController();
      const turn = new AbortController();
      const end = () => turn.abort();
      const following = onAbort(lifetime.signal, end);
      const noteAnswered = () => void (attempt = 1);
      const outcome = await Promise.try(serve, { signal: turn.signal, noteAnswered, end }).catch(() => {});
      following.dispose();
      // Whatever the turn has left running ends with it.
      end();
      if (outcome === 'over') return;
      const { elapsed } = backoff.schedule(attempt, AbortSignal.any([lifetime.signal, waking.signal]));
      await elapsed.catch(() => {});
    }
  };

  return { ended: run(), wake: () => waking.abort(), dispose: () => lifetime.abort() };
}
