import type { UpdateTrack } from '../../../../contracts/host/updateStatus.ts';
import type { EventFields } from '../../../../contracts/host/telemetry/eventFields.ts';
import {
  UPDATE_APPLY_EVENT,
  UPDATE_CHECK_EVENT,
  UPDATE_OUTCOME_EVENT,
  type updateAndUsageEvents,
} from '../../../../contracts/host/telemetry/events/updatesAndUsage.ts';
import { type TambErrorRecord, tambErrorTags } from '../../../../foundation/errors/tambError.ts';
import { createBufferedReporter } from '../../../../foundation/log/bufferedReporter.ts';
import {
  boundedTelemetryToken,
  brandedErrorClass,
  brandedVersion,
} from '../../../../foundation/log/telemetryValues.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { UpdateSettlement } from './applySettlement.ts';
import { compareVersions, isReleaseVersion } from '../versions.ts';

export type UpdateCheckTrigger =
  'startup' | 'periodic' | 'explicit' | 'track_change' | 'apply_retry' | 'gate_change';

export interface UpdateCheckReport {
  action: 'started' | 'result' | 'superseded';
  seq: number;
  trigger: UpdateCheckTrigger;
  track: UpdateTrack;
  result?: string | undefined;
  error?: TambErrorRecord | undefined;
  errorClass?: string | undefined;
  targetVersion?: string | undefined;
  durationMs?: number | undefined;
  currentVersion: string;
  flagsAgeMs?: number | undefined;
  stagedVersion?: string | undefined;
  stagedAgeMs?: number | undefined;
}

export interface UpdateApplyReport extends Omit<UpdateSettlement, 'outcome'> {
  outcome: UpdateSettlement['outcome'] | 'requested' | 'rejected' | 'superseded_during_confirm';
  supersedingVersion?: string | undefined;
}

export interface UpdateOutcomeReport {
  outcome:
    | 'staged'
    | 'timeout'
    | 'failed'
    | 'declined'
    | 'held_by_feed'
    | 'held_by_feed_privileged'
    | 'held_by_feed_revoke_failed'
    | 'deferred_no_answer';
  phase: string;
  targetVersion: string;
  errorClass?: string | undefined;
}

/** The event that each kind of report becomes. */
export const UPDATE_REPORT_EVENTS = {
  updateCheck: UPDATE_CHECK_EVENT,
  updateApply: UPDATE_APPLY_EVENT,
  updateOutcome: UPDATE_OUTCOME_EVENT,
} as const;

type Kind = keyof typeof UPDATE_REPORT_EVENTS;
type FieldsOf<K extends Kind> = EventFields<(typeof updateAndUsageEvents)[(typeof UPDATE_REPORT_EVENTS)[K]]>;
type Report = { [K in Kind]: [kind: K, level: 'info' | 'warn', fields: FieldsOf<K>] }[Kind];

export type UpdateReportSink = (...report: Report) => void;

/** Takes reports from the first moment on, and holds them until somebody listens. */
export interface UpdateReportBuffer {
  attach(sink: UpdateReportSink): void;
  reportCheck(report: UpdateCheckReport): void;
  reportApply(report: UpdateApplyReport): void;
  reportOutcome(report: UpdateOutcomeReport): void;
}

const WORRYING_APPLIES = ['confirmed_late', 'stale_version', 'marker_orphaned', 'rejected'];
const WORRYING_OUTCOMES = ['timeout', 'failed', 'declined', 'held_by_feed_revoke_failed'];

export function createUpdateReportBuffer(capacity = 64): UpdateReportBuffer {
  const reporter = createBufferedReporter<Report>({ capacity, overflow: 'drop-newest' });
  return {
    attach: reporter.install,
    reportCheck(report) {
      const cause = causeOf(report);
      const isWorrying = report.result === 'error' && cause !== 'aborted' && cause !== 'offline';
      reporter.report('updateCheck', isWorrying ? 'warn' : 'info', checkFields(report, cause));
    },
    reportApply: (report) =>
      reporter.report(
        'updateApply',
        isOneOf(WORRYING_APPLIES, report.outcome) ? 'warn' : 'info',
        applyFields(report),
      ),
    reportOutcome: ({ outcome, phase, targetVersion, errorClass }) =>
      reporter.report(
        'updateOutcome',
        isOneOf(WORRYING_OUTCOMES, outcome) ? 'warn' : 'info',
        withoutAbsent({
          outcome: boundedTelemetryToken(outcome),
          phase: boundedTelemetryToken(phase),
          target_version: brandedVersion(targetVersion),
          error_class: brandedErrorClass(errorClass),
        }),
      ),
  };
}

/** Why a check failed, in one word: most causes are nobody's fault. */
function causeOf({ error, errorClass }: UpdateCheckReport): string | undefined {
  if (errorClass?.startsWith('AbortError')) return 'aborted';
  switch (error?.code) {
    case undefined:
      return undefined;
    case 'TAMB-E0602':
      return 'timeout';
    case 'TAMB-E0603':
      return 'offline';
    case 'TAMB-E0611':
      return 'disabled';
    default:
      return 'feed';
  }
}

function checkFields(report: UpdateCheckReport, cause: string | undefined): FieldsOf<'updateCheck'> {
  return withoutAbsent({
    action: boundedTelemetryToken(report.action),
    check_seq: report.seq,
    trigger: boundedTelemetryToken(report.trigger),
    track: boundedTelemetryToken(report.track),
    result: boundedTelemetryToken(report.result),
    cause: boundedTelemetryToken(cause),
    error_class: brandedErrorClass(report.errorClass),
    direction: boundedTelemetryToken(directionOf(report)),
    target_version: brandedVersion(report.targetVersion),
    duration_ms: whole(report.durationMs),
    staged_version: brandedVersion(report.stagedVersion),
    staged_age_ms: whole(report.stagedAgeMs),
    flags_age_ms: whole(report.flagsAgeMs),
    ...(report.error && tambErrorTags(report.error)),
  });
}

/** Withdrawn versions can make the feed offer an older one. */
function directionOf({ targetVersion, currentVersion }: UpdateCheckReport): string | undefined {
  if (!targetVersion || !isReleaseVersion(targetVersion) || !isReleaseVersion(currentVersion))
    return undefined;
  return { 1: 'newer', 0: 'same', [-1]: 'older' }[compareVersions(targetVersion, currentVersion)];
}

function applyFields(report: UpdateApplyReport): FieldsOf<'updateApply'> {
  return withoutAbsent({
    outcome: boundedTelemetryToken(report.outcome),
    mechanism: boundedTelemetryToken(report.mechanism),
    target_version: brandedVersion(report.targetVersion),
    from_version: brandedVersion(report.fromVersion),
    trigger: boundedTelemetryToken(report.trigger),
    phase: boundedTelemetryToken(report.phase),
    duration_ms: whole(report.durationMs),
    relaunch_gap_ms: report.relaunchGapBucketMs,
    superseding_version: brandedVersion(report.supersedingVersion),
    attempt: report.attempt,
    quit_for_update: report.quitForUpdate,
    shipit_job_present: report.shipitJobPresent,
    ...(report.error && tambErrorTags(report.error)),
  });
}

const whole = (value: number | undefined) => (value === undefined ? undefined : Math.round(value));
