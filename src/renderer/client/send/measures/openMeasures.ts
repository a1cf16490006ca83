import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { logicalNonceOf } from '../../transcript/nonces.ts';
import type { SendReceipt } from '../sendArgs.ts';

/** A send, from the moment of Enter. */
export interface MeasuredSend extends SendReceipt {
  enterEpochMs: number;
  /** Time of the press of Enter, on the monotonic clock. */
  enterPerfMs: number;
  traceparent?: string;
  traceId?: string;
  spanId?: string;
  /** How long after Enter the upload of its files began. */
  commitOffsetMs?: number;
  commitMs?: number;
}

/** When a send's files were uploaded, on the monotonic clock. */
export interface FilesCommit {
  nonce: string;
  startedPerfMs: number;
  endedPerfMs: number;
}

/** What every report says of its send. */
export const factsOf = ({ nonce, agentId, isFork, traceId, spanId }: MeasuredSend) => ({
  clientNonce: nonce,
  conversationId: agentId,
  isFork,
  traceId,
  spanId,
});

export const msSinceEnter = (clock: Clock, { enterPerfMs }: MeasuredSend): number =>
  Math.max(0, clock.monotonicNow() - enterPerfMs);

/** The running measures of one kind, by send. Each ends once: it is taken, or its time is up. */
export function createOpenMeasures<Measure extends MeasuredSend>(options: {
  name: string;
  timeoutMs: number;
  clock: Clock;
  onTimeout(measure: Measure): void;
}) {
  const { name, timeoutMs, clock, onTimeout } = options;
  const deadline = createDelayPolicy({ name, delayMs: timeoutMs, clock });
  const open = new Map<string, { measure: Measure; timer: Handle }>();
  const take = (nonce: string) => {
    const taken = open.get(logicalNonceOf(nonce));
    taken?.timer.dispose();
    open.delete(logicalNonceOf(nonce));
    return taken?.measure;
  };
  return {
    begin(measure: Measure) {
      take(measure.nonce);
      const timer = deadline.arm(() => {
        take(measure.nonce);
        onTimeout(measure);
      });
      open.set(logicalNonceOf(measure.nonce), { measure, timer });
    },
    take,
    noteCommit({ nonce, startedPerfMs, endedPerfMs }: FilesCommit) {
      const measure = open.get(logicalNonceOf(nonce))?.measure;
      if (!measure) return;
      measure.commitOffsetMs = Math.max(0, startedPerfMs - measure.enterPerfMs);
      measure.commitMs = endedPerfMs - startedPerfMs;
    },
    oldestOf: (agentId: string) => open.values().find(({ measure }) => measure.agentId === agentId)?.measure,
    reset() {
      for (const nonce of open.keys()) take(nonce);
    },
  };
}
