import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { BoxMigrationTelemetry } from './boxMigrationTelemetry.ts';

const STALLED_AFTER_MS = 10 * MINUTE_MS;

/** The pages say what they show of a rebuild; the host adds for how long. */
export function createBoxVisibilityRecorder(telemetry: BoxMigrationTelemetry, clock: Clock) {
  let began: { atMs: number; trigger: string | undefined } | null = null;
  return async (report: ArgsOf<'reportBoxVisibility'>): Promise<void> => {
    const elapsedMs = began ? clock.monotonicNow() - began.atMs : 0;
    const facts = { ...report, trigger: began?.trigger };
    switch (report.phase) {
      case 'begin':
        began = { atMs: clock.monotonicNow(), trigger: report.trigger };
        return;
      case 'heartbeat':
        return telemetry.emitRecreateHeartbeat({
          ...facts,
          elapsedMs,
          isStalled: elapsedMs >= STALLED_AFTER_MS,
        });
      case 'stage_transition':
        return telemetry.emitRebuildStage({
          ...facts,
          toStage: report.stage ?? '',
          stageElapsedMs: report.stageElapsedMs ?? 0,
        });
      case 'end':
        if (began)
          telemetry.emit({ ...facts, outcome: report.outcome ?? 'abandoned', durationMs: elapsedMs });
        began = null;
    }
  };
}
