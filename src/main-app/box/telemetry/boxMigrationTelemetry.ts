import {
  boundedTelemetryToken as token,
  brandedId,
  brandLiteralEnum,
} from '../../../foundation/log/telemetryValues.ts';
import {
  BOX_REBUILD_STAGE_EVENT,
  BOX_RECREATE_VISIBLE_EVENT,
} from '../../../contracts/host/telemetry/events/box.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';

interface Rebuild {
  operationId?: string | undefined;
  migrationPhase?: string | undefined;
}

/** What the user experiences during a rebuild of the box. */
export interface BoxMigrationTelemetry {
  /** The user has got the box back, or has given up on it. */
  emit(end: {
    trigger?: string | undefined;
    outcome: string;
    durationMs: number;
    operationId?: string | undefined;
    kind?: string | undefined;
    surface?: string | undefined;
  }): void;
  emitRecreateHeartbeat(
    beat: Rebuild & {
      trigger?: string | undefined;
      elapsedMs: number;
      stage?: string | undefined;
      isStalled: boolean;
    },
  ): void;
  emitRebuildStage(
    change: Rebuild & {
      kind?: string | undefined;
      fromStage?: string | undefined;
      toStage: string;
      stageElapsedMs: number;
    },
  ): void;
}

export const boxMigrationTelemetry = (
  { record }: Pick<Telemetry, 'record'>,
  openReconnectId: () => string | undefined,
): BoxMigrationTelemetry => ({
  emit: (end) =>
    record(BOX_RECREATE_VISIBLE_EVENT, end.outcome === 'ready' ? 'info' : 'warn', {
      trigger: token(end.trigger),
      outcome: token(end.outcome),
      duration_ms: Math.round(end.durationMs),
      operation_id: brandedId(end.operationId),
      kind: token(end.kind),
      surface: token(end.surface),
      reconnect_id: brandedId(openReconnectId()),
    }),
  emitRecreateHeartbeat: (beat) =>
    record(BOX_RECREATE_VISIBLE_EVENT, beat.isStalled ? 'warn' : 'info', {
      phase: brandLiteralEnum('heartbeat'),
      trigger: token(beat.trigger),
      elapsed_ms: Math.round(beat.elapsedMs),
      stage: token(beat.stage),
      migration_phase: token(beat.migrationPhase),
      operation_id: brandedId(beat.operationId),
      reconnect_id: brandedId(openReconnectId()),
    }),
  emitRebuildStage: (change) =>
    record(BOX_REBUILD_STAGE_EVENT, 'info', {
      kind: token(change.kind),
      from_stage: token(change.fromStage),
      to_stage: token(change.toStage),
      migration_phase: token(change.migrationPhase),
      stage_elapsed_ms: Math.round(change.stageElapsedMs),
      operation_id: brandedId(change.operationId),
    }),
});
