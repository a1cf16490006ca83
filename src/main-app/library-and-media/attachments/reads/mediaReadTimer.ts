import { ATTACHMENT_READ_EVENT } from '../../../../contracts/host/telemetry/events/hostEdges.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { boundedTelemetryToken } from '../../../../foundation/log/telemetryValues.ts';
import { CoordinatorCallError } from '../../../box/coordinator/mainDataLegs.ts';
import type { Telemetry } from '../../../telemetry/telemetry.ts';
import { sizeBucketOf } from '../sizeBucket.ts';
import type { StoreRead } from './storeReader.ts';

export interface FinishedMediaRead {
  mediaKind: string;
  rendition: string;
  outcome: 'read' | 'missing' | 'failed';
  sizeBytes?: number;
}

interface MediaReadTimings {
  via: 'cache' | 'store' | 'box' | 'server';
  storeMs?: number;
  boxMs?: number;
  boxWakeMs?: number;
  serverMs?: number;
  boxAsleep: boolean;
  durationMs: number;
}

/** Times the stages of one read, from when it is made. Each stage passes through unchanged. */
export interface MediaReadTimer {
  store<Value>(stage: Promise<StoreRead<Value>>): Promise<StoreRead<Value>>;
  box<Result>(stage: Promise<Result>): Promise<Result>;
  /** Until the box can answer. */
  wake<Result>(stage: Promise<Result>): Promise<Result>;
  server<Value>(stage: Promise<StoreRead<Value>>): Promise<StoreRead<Value>>;
  finish(read: FinishedMediaRead): void;
}

const isBoxAsleepError = (error: unknown) =>
  error instanceof CoordinatorCallError && error.failure.transportKind === 'pod_hibernated';

export function createMediaReadTimer(clock: Clock, telemetry: Pick<Telemetry, 'record'>): MediaReadTimer {
  const since = (startMs: number) => Math.round(clock.monotonicNow() - startMs);
  const madeAtMs = clock.monotonicNow();
  const seen: Omit<MediaReadTimings, 'durationMs'> = { via: 'store', boxAsleep: false };
  return {
    store(stage) {
      const startMs = clock.monotonicNow();
      return stage
        .then((read) => {
          if (read.status === 'read' && read.fromCache) seen.via = 'cache';
          return read;
        })
        .finally(() => (seen.storeMs = since(startMs)));
    },
    wake(stage) {
      const startMs = clock.monotonicNow();
      return stage.finally(() => (seen.boxWakeMs = since(startMs)));
    },
    async server(stage) {
      const startMs = clock.monotonicNow();
      const read = await stage;
      if (read.status === 'read') Object.assign(seen, { via: 'server', serverMs: since(startMs) });
      return read;
    },
    box(stage) {
      const startMs = clock.monotonicNow();
      seen.via = 'box';
      stage.then(
        () => (seen.boxMs = since(startMs)),
        (error: unknown) => (seen.boxAsleep = isBoxAsleepError(error)),
      );
      return stage;
    },
    finish(read) {
      const { level, fields } = mediaReadTelemetryOf({ ...read, ...seen, durationMs: since(madeAtMs) });
      telemetry.record(ATTACHMENT_READ_EVENT, level, fields);
    },
  };
}

function mediaReadTelemetryOf(read: FinishedMediaRead & MediaReadTimings) {
  const fields = {
    media_kind: boundedTelemetryToken(read.mediaKind),
    rendition: boundedTelemetryToken(read.rendition),
    via: boundedTelemetryToken(read.via),
    outcome: boundedTelemetryToken(read.outcome),
    duration_ms: read.durationMs,
    store_ms: read.storeMs,
    box_ms: read.boxMs,
    box_wake_ms: read.boxWakeMs,
    server_ms: read.serverMs,
    box_asleep: read.boxAsleep,
    size_bucket: read.sizeBytes === undefined ? undefined : sizeBucketOf(read.sizeBytes),
  };
  return { level: read.outcome === 'failed' ? 'warn' : 'info', fields } as const;
}
