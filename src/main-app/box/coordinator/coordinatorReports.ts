import {
  boundedTelemetryToken as token,
  brandedOrInvalidId,
  brandLiteralEnum,
} from '../../../foundation/log/telemetryValues.ts';
import type { CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { BOX_DNS_DIAGNOSTIC_EVENT } from '../../../contracts/host/telemetry/events/box.ts';
import { DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT } from '../../../contracts/host/telemetry/events/desktop.ts';
import { TRANSCRIPT_TAIL_ROW_LOST_EVENT } from '../../../contracts/host/telemetry/events/transcripts.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { BackendObservation } from '../presence/backendReturn.ts';
import {
  gatewayCallRecord,
  sendRecord,
  transcriptParityRecord,
  transcriptSourceRecord,
} from '../telemetry/boxRecords.ts';
import type { StreamDownTracker } from '../telemetry/streamDownTracker.ts';

export interface CoordinatorReportDeps {
  telemetry: Telemetry;
  streams: Pick<StreamDownTracker, 'onConnected' | 'onDown'>;
  settings: Pick<TrackedDesktopSettingsStore, 'setBoxRosterCensus'>;
  /** Whether the box's events arrive. */
  onBoxStream(isLive: boolean): void;
  noteBackendObservation(observation: BackendObservation): void;
}

/** Hands each report of the coordinator to the parts that have use for it. */
export const createReportRouting = (deps: CoordinatorReportDeps) => {
  const { telemetry, streams } = deps;
  return (report: CoordinatorReport): void => {
    switch (report.kind) {
      case 'stream-connected':
        streams.onConnected(report);
        return deps.onBoxStream(true);
      case 'stream-down':
        streams.onDown(report);
        return deps.onBoxStream(false);
      case 'backend-observation':
        return deps.noteBackendObservation(report.observation);
      case 'roster-census': {
        const isComplete = !report.coverage || report.coverage.kind === 'complete-roster';
        if (isComplete)
          skipRefusedSettingsWrite(
            () => deps.settings.setBoxRosterCensus(report.boxAgents),
            'box-roster-census',
          );
        return;
      }
      case 'gateway-call':
        return sendRecord(telemetry, gatewayCallRecord(report));
      case 'transcript-source':
        return sendRecord(telemetry, transcriptSourceRecord(report));
      case 'transcript-store-parity':
        return sendRecord(telemetry, transcriptParityRecord(report));
      case 'tail-row-lost':
        return telemetry.record(TRANSCRIPT_TAIL_ROW_LOST_EVENT, 'warn', {
          agent_id: brandedOrInvalidId(report.agentId),
          generation: report.generation,
          seq: report.seq,
          body_source: token(report.bodySource),
          attempts: report.attempts,
        });
      case 'dns-diagnosis':
        return telemetry.record(BOX_DNS_DIAGNOSTIC_EVENT, 'warn', {
          cluster: token(report.cluster),
          trigger: token(report.trigger),
          diagnosis: token(report.diagnosis),
          system_exact: token(report.systemExact),
          independent_exact: token(report.independentExact),
          independent_wildcard: token(report.independentWildcard),
          independent_general: token(report.independentGeneral),
        });
      case 'daemon-give-up':
        return telemetry.record(DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT, 'warn', {
          phase: brandLiteralEnum('gave_up'),
          outcome: token(report.reason),
        });
      default:
      // Steps of single calls matter to a tracer only.
    }
  };
};
