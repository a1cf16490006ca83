import { randomUUID } from 'node:crypto';
import { TELEMETRY_DROP_UNIT_BY_REASON } from '../../../contracts/host/telemetry/events/telemetry.ts';
import { mapValues } from '../../../foundation/mapValues.ts';

export type DropReason = keyof typeof TELEMETRY_DROP_UNIT_BY_REASON;

/** All counts are totals since the series began, so a lost or repeated report does no harm. */
export interface DropSeries {
  counterId: string;
  counters: Record<DropReason, { count: number; acknowledgedThrough: number }>;
}

export const newDropSeries = (): DropSeries => ({
  counterId: randomUUID(),
  counters: mapValues(TELEMETRY_DROP_UNIT_BY_REASON, () => ({ count: 0, acknowledgedThrough: 0 })),
});

export function countDropped({ counters }: DropSeries, reason: DropReason, count: number): void {
  counters[reason].count = Math.min(Number.MAX_SAFE_INTEGER, counters[reason].count + count);
}

export interface PendingDrop {
  reason: DropReason;
  /** The total count. The service may already know a part of it. */
  through: number;
}

export const pendingDrops = ({ counters }: DropSeries): PendingDrop[] =>
  (Object.keys(counters) as DropReason[]).flatMap((reason) =>
    counters[reason].count > counters[reason].acknowledgedThrough
      ? [{ reason, through: counters[reason].count }]
      : [],
  );

export function acknowledgeDrops({ counters }: DropSeries, reported: readonly PendingDrop[]): void {
  for (const { reason, through } of reported)
    counters[reason].acknowledgedThrough = Math.max(counters[reason].acknowledgedThrough, through);
}
