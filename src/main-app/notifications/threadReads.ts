import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';

/** Whether each thread of a Bot is read, by the id of its task. */
export type ThreadReadings = ReadonlyMap<string, boolean>;

export interface ThreadReads {
  /** Reads the Bot's threads. A call during a read has them read once more afterwards. */
  readThreadsOf(agentId: string): void;
  isReading(agentId: string): boolean;
  abortAll(): void;
}

export function createThreadReads(deps: {
  readAgentTasks(agentId: string, signal: AbortSignal): Promise<ThreadReadings>;
  isNeeded(agentId: string): boolean;
  onRead(agentId: string, readings: ThreadReadings): void;
  clock: Clock;
}): ThreadReads {
  const reads = new Map<string, { rerun: boolean; abort: AbortController }>();
  const retry = createRetryPolicy({
    name: 'tamb-notification-thread-read',
    initialDelayMs: 1_000,
    maxDelayMs: 8_000,
    maxAttempts: 4,
    clock: deps.clock,
  });

  const drain = async (agentId: string) => {
    const read = { rerun: true, abort: new AbortController() };
    const { signal } = read.abort;
    reads.set(agentId, read);
    try {
      while (read.rerun && !signal.aborted && deps.isNeeded(agentId)) {
        read.rerun = false;
        const readings = await retry.runWithRetry(() => deps.readAgentTasks(agentId, signal), signal);
        if (!signal.aborted) deps.onRead(agentId, readings);
      }
    } catch (error) {
      if (!signal.aborted) reportDesktopEdgeFailure('os-notifications', 'thread-read', error);
    }
    if (reads.get(agentId) === read) reads.delete(agentId);
  };

  return {
    readThreadsOf(agentId) {
      const running = reads.get(agentId);
      if (running) running.rerun = true;
      else void drain(agentId);
    },
    isReading: (agentId) => reads.has(agentId),
    abortAll() {
      for (const { abort } of reads.values()) abort.abort();
      reads.clear();
    },
  };
}
