import { ATTACHMENT_READ_EVENT } from '../../../../contracts/host/telemetry/events/hostEdges.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { boundedTelemetryToken } from '../../../../foundation/log/telemetryValues.ts';
import { CoordinatorCallError } from '../../../box/coordinator/mainDataLegs.ts';
import type { Telemetry } from '../../../telemetry/telemetry.ts';
import { sizeBucketOf } from '../sizeBucket.ts';

export interface FinishedMediaRead {
  mediaKind: string;
  rendition: string;
  outcome: 'read' | 'missing' | 'failed';
  sizeBytes?: number;
}

/** Times the stages of one read, from when it is made. Each stage passes through unchanged. */
export interface MediaReadTimer {
  store<Result>(stage: Promise<Result>): Promise<Result>;
  box<Result>(stage: Promise<Result>): Promise<Result>;
  finish(read: FinishedMediaRead): void;
}

const isBoxAsleepError = (error: unknown) =>
  error instanceof CoordinatorCallError && error.failure.transportKind === 'pod_hibernated';

export function createMediaReadTimer(clock: Clock, telemetry: Pick<Telemetry, 'record'>): MediaReadTimer {
  const since = (startMs: number) => Math.round(clock.monotonicNow() - startMs);
  const madeAtMs = clock.monotonicNow();
  const seen: { store_ms?: number; box_ms?: number; box_asleep: boolean } = { box_asleep: false };
  let via = 'store';
  return {
    store(stage) {
      const startMs = clock.monotonicNow();
      return stage.finally(() => (seen.store_ms = since(startMs)));
    },
    box(stage) {
      const startMs = clock.monotonicNow();
      via = 'box';
      stage.then(
        () => (seen.box_ms = since(startMs)),
        (error: unknown) => (seen.box_asleep = isBoxAsleepError(error)),
      );
      return stage;
    },
    finish: ({ mediaKind, rendition, outcome, sizeBytes }) =>
      telemetry.record(ATTACHMENT_READ_EVENT, outcome === 'failed' ? 'warn' : 'info', {
        ...seen,
        media_kind: boundedTelemetryToken(mediaKind),
        rendition: boundedTelemetryToken(rendition),
        via: boundedTelemetryToken(via),
        outcome: boundedTelemetryToken(outcome),
        duration_ms: since(madeAtMs),
        size_bucket: sizeBytes === undefined ? undefined : sizeBucketOf(sizeBytes),
      }),
  };
}
