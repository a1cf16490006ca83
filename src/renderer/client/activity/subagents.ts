import { asyncTasksIn, type Subagent, subagentsIn } from '../../../contracts/coordinator/backgroundWork.ts';
import type { PageEvents } from '../../../contracts/coordinator/pageEvents.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { CoordinatorSource } from '../transport/source.ts';

const REREAD_MS = 5000;

/** The subagents of each Bot. Nobody announces one that dies, so a list is read again when it is no longer fresh. */
export function createSubagentsStore(deps: {
  source: Pick<CoordinatorSource, 'getSubagents'>;
  clock: Clock;
}) {
  const { source, clock } = deps;
  const backoff = createRetryPolicy({
    name: 'subagents-failed-reread',
    mode: 'until-signal',
    initialDelayMs: 2 * REREAD_MS,
    maxDelayMs: 5 * MINUTE_MS,
    jitter: 'equal',
    clock,
  });
  const rereads = new Map<string, { timer: Handle; failedReads: number }>();

  function scheduleReread(id: string, list: readonly Subagent[], failedReads: number): void {
    rereads.get(id)?.timer.dispose();
    rereads.delete(id);
    const leftMs = Math.min(...list.map(({ freshUntilMs = Infinity }) => freshUntilMs)) - clock.now();
    if (leftMs === Infinity) return;
    const reread = () => lists.refresh(id);
    if (leftMs > 0 || failedReads < 2) {
      rereads.set(id, {
        timer: createDelayPolicy({
          name: 'subagents-reread',
          delayMs: leftMs > 0 ? leftMs : REREAD_MS,
          clock,
        }).arm(reread),
        failedReads,
      });
      return;
    }
    const timer = backoff.schedule(failedReads - 1);
    rereads.set(id, { timer, failedReads });
    // The timer's promise rejects only when another timer takes its place.
    timer.elapsed.then(reread, () => {});
  }
  const lists = createKeyedResource<Subagent[]>({
    name: 'subagents',
    lifetime: 'revalidate',
    unavailableCodes: [failureCodes.unavailable],
    clock,
    async read(id, signal) {
      try {
        const list = subagentsIn(await source.getSubagents({ id }, { signal, demand: 'background' }));
        if (!signal.aborted) scheduleReread(id, list, 0);
        return list;
      } catch (error) {
        const previous = shownValue(lists.snapshotsFor(id).get()) ?? [];
        if (!signal.aborted) scheduleReread(id, previous, (rereads.get(id)?.failedReads ?? 0) + 1);
        throw error;
      }
    },
  });
  function stopRereads(): void {
    for (const { timer } of rereads.values()) timer.dispose();
    rereads.clear();
  }

  return {
    snapshotsFor: lists.snapshotsFor,
    refresh: lists.refresh,
    ingestSubagentsEvent({ parentAgentId, subagents }: PageEvents['subagents']): void {
      if (!Array.isArray(subagents)) return;
      const list = subagentsIn(subagents);
      lists.replace(parentAgentId, list);
      scheduleReread(parentAgentId, list, 0);
    },
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset(): void {
      stopRereads();
      lists.reset();
    },
    dispose(): void {
      stopRereads();
      lists.dispose();
    },
  };
}

/** All that a Bot has left running, kept up to date only while a panel shows it. */
export const createAsyncTasksStore = (deps: {
  source: Pick<CoordinatorSource, 'getAsyncTasks'>;
  clock: Clock;
}) =>
  createKeyedResource({
    name: 'async-tasks',
    lifetime: 'watched',
    unavailableCodes: [failureCodes.unavailable],
    clock: deps.clock,
    read: async (id, signal) => asyncTasksIn(await deps.source.getAsyncTasks({ id }, { signal })),
  });
