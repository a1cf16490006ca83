import type { TraceRoot } from '../../contracts/coordinator/control.ts';
import type { Clock } from '../../foundation/clock.ts';

/**
 * The trace that the gateway's calls of one stretch of time belong to. Answers at once, with an expired root if need
 * be: no call waits for telemetry.
 */
export function createTraceWindow(deps: {
  clock: Clock;
  resolveRoot?: (() => Promise<TraceRoot | undefined>) | undefined;
}): () => string | undefined {
  const { clock, resolveRoot } = deps;
  let cached: { root: string | undefined; expiresAtMonotonicMs: number } | undefined;
  let pull: Promise<void> | undefined;
  const pullRoot = async (resolve: () => Promise<TraceRoot | undefined>) => {
    const found = await resolve().catch(() => undefined);
    if (!found) return;
    const { traceparent, lifetimeMs } = found;
    cached = { root: traceparent ?? undefined, expiresAtMonotonicMs: clock.monotonicNow() + lifetimeMs };
  };
  return () => {
    if (!resolveRoot) return undefined;
    if (!pull && (!cached || cached.expiresAtMonotonicMs <= clock.monotonicNow())) {
      const current = pullRoot(resolveRoot).finally(() => {
        if (pull === current) pull = undefined;
      });
      pull = current;
    }
    return cached?.root;
  };
}
