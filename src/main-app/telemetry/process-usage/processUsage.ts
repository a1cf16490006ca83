import type { SignalOf } from '../../../main-core/reliability/signals.ts';
import { sumOf } from '../../../foundation/sumOf.ts';
import type { ProcessClass } from './processClasses.ts';
import type { ProcessRow } from './processList.ts';

const MAX_USAGE_COUNT = 1000;
const MINUTE = 60_000;

export type WindowSchedule = readonly { untilMs: number; windowMs: number }[];
/** Closely at first, since most of what is wrong shows soon. After a week, nothing new is to be learned. */
const SCHEDULE: WindowSchedule = [
  { untilMs: 30 * MINUTE, windowMs: 10 * MINUTE },
  { untilMs: 24 * 60 * MINUTE, windowMs: 2 * 60 * MINUTE },
  { untilMs: 7 * 24 * 60 * MINUTE, windowMs: 12 * 60 * MINUTE },
];

interface Usage {
  rssMb: number[];
  cpuPermilles: number[];
  maxProcesses: number;
  cpuMs: number;
  cpuIntervalMs: number;
}

export interface UsageAggregator {
  record(rows: readonly ProcessRow[], classes: ReadonlyMap<number, ProcessClass>, atMs: number): void;
}

/** Sums up the samples of a stretch of time, so that one row tells of hundreds. */
export function createUsageAggregator({
  schedule = SCHEDULE,
  maxIntervalMs = 5 * MINUTE,
  emit,
}: {
  schedule?: WindowSchedule;
  /** After a longer gap, the computer must have slept. */
  maxIntervalMs?: number;
  emit(record: SignalOf<'process_usage'>): void;
}): UsageAggregator {
  const usages = new Map<ProcessClass, Usage>();
  const cpuBefore = new Map<number, number>();
  let startedAt: number | undefined;
  let lastAt: number | undefined;
  let windowEnd: number | undefined;

  const beginWindow = (atMs: number) => {
    usages.clear();
    const sinceStart = atMs - (startedAt ?? atMs);
    const length = schedule.find(({ untilMs }) => untilMs > sinceStart)?.windowMs ?? Number.POSITIVE_INFINITY;
    windowEnd = atMs + length;
  };

  return {
    record(rows, classes, atMs) {
      const gap = lastAt === undefined ? 0 : atMs - lastAt;
      const intervalMs = gap > 0 && gap <= maxIntervalMs ? gap : 0;
      lastAt = atMs;
      startedAt ??= atMs;
      if (windowEnd === undefined || gap > maxIntervalMs) beginWindow(atMs);
      else if (atMs >= windowEnd) {
        for (const [processClass, usage] of usages) emit(usageRecordOf(processClass, usage));
        beginWindow(atMs);
      }

      const spent = new Map(
        rows.map(({ pid, cpuMs }) => [pid, Math.max(0, cpuMs - (cpuBefore.get(pid) ?? cpuMs))]),
      );
      cpuBefore.clear();
      for (const { pid, cpuMs } of rows) cpuBefore.set(pid, cpuMs);

      for (const [processClass, its] of Map.groupBy(rows, ({ pid }) => classes.get(pid) ?? 'child')) {
        const usage = usages.get(processClass) ?? newUsage();
        usages.set(processClass, usage);
        if (usage.rssMb.length < MAX_USAGE_COUNT)
          usage.rssMb.push(sumOf(its.map(({ memoryMb }) => memoryMb)));
        usage.maxProcesses = Math.max(usage.maxProcesses, its.length);
        if (intervalMs === 0) continue;
        const cpuMs = sumOf(its.map(({ pid }) => spent.get(pid) ?? 0));
        usage.cpuMs += cpuMs;
        usage.cpuIntervalMs += intervalMs;
        if (usage.cpuPermilles.length < MAX_USAGE_COUNT) usage.cpuPermilles.push((cpuMs / intervalMs) * 1000);
      }
    },
  };
}

const newUsage = (): Usage => ({
  rssMb: [],
  cpuPermilles: [],
  maxProcesses: 0,
  cpuMs: 0,
  cpuIntervalMs: 0,
});

const usageRecordOf = (
  processClass: ProcessClass,
  { rssMb, cpuPermilles, maxProcesses, cpuMs, cpuIntervalMs }: Usage,
): SignalOf<'process_usage'> => ({
  kind: 'process_usage',
  processClass,
  samples: toUsageCount(rssMb.length),
  processes: toUsageCount(maxProcesses),
  rssP50MbBucket: toMemoryMbBucket(percentile(rssMb, 0.5)),
  rssP95MbBucket: toMemoryMbBucket(percentile(rssMb, 0.95)),
  cpuAvgPermilleBucket: toCpuPermilleBucket(cpuIntervalMs === 0 ? 0 : (cpuMs / cpuIntervalMs) * 1000),
  cpuP95PermilleBucket: toCpuPermilleBucket(percentile(cpuPermilles, 0.95)),
});

/** The smallest value that the given part of all values doesn't exceed. */
function percentile(values: readonly number[], part: number): number {
  const sorted = values.toSorted((one, other) => one - other);
  return sorted[Math.max(0, Math.ceil(sorted.length * part) - 1)] ?? 0;
}

const toUsageCount = (count: number) => Math.min(MAX_USAGE_COUNT, count);
/** The power of two above it, so that no computer is known by its numbers. */
const toMemoryMbBucket = (mb: number) => (mb <= 0 ? 0 : 2 ** Math.max(4, Math.ceil(Math.log2(mb))));
const CPU_PERMILLES = [0, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 2000, 5000, 10_000];
const toCpuPermilleBucket = (permille: number) =>
  CPU_PERMILLES.find((limit) => permille <= limit) ?? CPU_PERMILLES.at(-1)!;
