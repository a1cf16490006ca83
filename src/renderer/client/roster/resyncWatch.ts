import type { ReplicaView } from '../../platform/stores/replica.ts';
import type { ResyncHooks } from '../box/reconciliation.ts';

/** Follows the roster's replica from a gap to the read that covers it, for the report of that resync. */
export function createResyncWatch(hooks: ResyncHooks | undefined, bufferLimit: number) {
  let span: { epoch: string | null; attempts: number; events: number } | null = null;
  const end = (outcome: 'covered' | 'abandoned', epoch = span?.epoch) => {
    if (!span) return;
    const { attempts, events } = span;
    hooks?.onResyncEnd({
      outcome,
      attempts,
      bufferOverflowed: events > bufferLimit,
      epochChanged: epoch !== span.epoch,
    });
    span = null;
  };
  return {
    follow({ status, epoch }: ReplicaView<unknown>) {
      if (status === 'synced') return end('covered', epoch);
      if (span) return;
      span = { epoch, attempts: 0, events: 0 };
      hooks?.onResyncBegin();
    },
    noteRead() {
      if (span) span.attempts++;
    },
    noteEvent() {
      if (span) span.events++;
    },
    abandon: () => end('abandoned'),
  };
}
