import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { Handle } from '../../../../foundation/clock.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import type { PollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { ConnectionSnapshot } from '../connection.ts';
import type { LockView } from './lockState.ts';
import type { RebuildActions } from './rebuildActions.ts';

const STALL_MS = 10 * MINUTE_MS;

/** Reports an action that is still pending, every ten minutes. Returns a function that stops the watch. */
export function createPendingActionStallWatch(deps: {
  actions: CellView<RebuildActions>;
  lock: CellView<LockView>;
  connection: CellView<Pick<ConnectionSnapshot, 'transport'>>;
  polling: PollingPolicy;
  monotonicNow(): number;
  onStall(report: Extract<ArgsOf<'reportRebuildLifecycle'>, { kind: 'pending_stall' }>): void;
}): () => void {
  const { actions, monotonicNow } = deps;
  let poll: Handle | null = null;

  const start = () => {
    const startMs = monotonicNow();
    let quietSinceMs = startMs;
    return deps.polling.start(async () => {
      const { pendingKind } = actions.get();
      const nowMs = monotonicNow();
      if (!pendingKind || nowMs - quietSinceMs < STALL_MS) return;
      quietSinceMs = nowMs;
      deps.onStall({
        kind: 'pending_stall',
        rebuildKind: pendingKind,
        hasAck: deps.lock.get().operationId !== null,
        streamAttached: deps.connection.get().transport === 'connected',
        elapsedMs: Math.round(nowMs - startMs),
      });
    });
  };
  const stop = () => {
    poll?.dispose();
    poll = null;
  };
  const unsubscribe = actions.subscribe(() => {
    if (actions.get().pendingKind) poll ??= start();
    else stop();
  });
  return () => {
    unsubscribe();
    stop();
  };
}
