import { attemptSync } from '../../foundation/attemptSync.ts';
import { isPlainRecord } from '../../foundation/validate/records.ts';

/** How much memory a page uses, and what for. */
export interface HeapMetrics {
  usedBytes: number;
  limitBytes: number;
  loadedAgents?: number;
  loadedTranscriptEntries?: number;
  idleMinutesLast15m?: number;
}

const COUNTS = ['loadedAgents', 'loadedTranscriptEntries', 'idleMinutesLast15m'] as const;

/** An invalid count is left out; it doesn't spoil the rest of the report. */
export function parseHeapMetricsReport(value: unknown): HeapMetrics | null {
  const read = attemptSync(() => readMetrics(value));
  return read.ok ? read.value : null;
}

function readMetrics(value: unknown): HeapMetrics | null {
  if (!isPlainRecord(value)) return null;
  const own = (name: string) => (Object.hasOwn(value, name) ? value[name] : undefined);
  const [usedBytes, limitBytes] = [own('usedBytes'), own('limitBytes')];
  if (!isAmount(usedBytes) || !isAmount(limitBytes) || limitBytes === 0) return null;
  const counts = COUNTS.map((name) => [name, own(name)] as const).filter(
    ([, count]) => Number.isInteger(count) && isAmount(count),
  );
  // Adding zero turns a negative zero into a plain one.
  return { usedBytes: usedBytes + 0, limitBytes, ...Object.fromEntries(counts) };
}

const isAmount = (value: unknown): value is number => Number.isFinite(value) && (value as number) >= 0;
