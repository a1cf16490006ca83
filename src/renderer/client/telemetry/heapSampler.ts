import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { Reports } from './reports.ts';
import { captureError } from '../../platform/errorReports.ts';

type CountName = 'loadedAgents' | 'loadedTranscriptEntries' | 'idleMinutesLast15m';

/** Not every browser has it. */
type HeapPerformance = Performance & { memory?: { usedJSHeapSize: number; jsHeapSizeLimit: number } };

/** Tells the host each minute how full the page's script heap is. Gives a function that stops it. */
export function startHeapSampler(
  reports: Pick<Reports, 'reportHeapMetrics'>,
  clock: Clock,
  providers: Partial<Record<CountName, () => number | undefined>> = {},
): () => void {
  function sample() {
    const { memory }: HeapPerformance = performance;
    if (!memory) return;
    const counts = Object.entries(providers)
      .map(([name, read]) => [name, read()] as const)
      .filter(([, count = -1]) => Number.isSafeInteger(count) && count >= 0);
    reports.reportHeapMetrics({
      ...Object.fromEntries(counts),
      usedBytes: memory.usedJSHeapSize,
      limitBytes: memory.jsHeapSizeLimit,
    });
  }
  const run = createPollingPolicy({
    name: 'heap-sample',
    intervalMs: MINUTE_MS,
    leading: false,
    clock,
  }).start(async () => {
    try {
      sample();
    } catch (error) {
      captureError(error, { area: 'heap_sample' });
    }
  });
  return () => run.dispose();
}
