import { type TambErrorRecord, TambError, tambErrorTags } from '../../../foundation/errors/tambError.ts';
import {
  boundedTelemetryToken as token,
  brandedErrorClass,
  brandedFailureCode,
  brandedOrInvalidId,
  brandLiteralEnum,
} from '../../../foundation/log/telemetryValues.ts';
import { isKeyOf, isOneOf } from '../../../foundation/validate/records.ts';
import { COORDINATOR_EXIT_CODES } from '../../../contracts/coordinator/bootstrap.ts';
import type { CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import { TRANSPORT_KINDS } from '../../../contracts/coordinator/sourceFailure.ts';
import { reconnectCause } from '../../../contracts/host/telemetry/closedLists.ts';
import type { TELEMETRY_EVENT_CATALOG } from '../../../contracts/host/telemetry/eventCatalog.ts';
import type { EventFields } from '../../../contracts/host/telemetry/eventFields.ts';
import {
  BOX_MIGRATION_WATCH_EVENT,
  BOX_REACHABILITY_EVENT,
  BOX_REBUILD_ESCALATION_EVENT,
  BOX_REBUILD_PENDING_STALL_EVENT,
  TRANSPORT_STREAM_DOWN_EVENT,
} from '../../../contracts/host/telemetry/events/box.ts';
import { DESKTOP_COORDINATOR_LIFECYCLE_EVENT } from '../../../contracts/host/telemetry/events/desktop.ts';
import {
  REPLICA_RESYNC_EVENT,
  RESYNC_COMPLETED_EVENT,
  SEND_JOURNAL_RESTORE_EVENT,
  TRANSCRIPT_PARITY_EVENT,
  TRANSCRIPT_WINDOW_ROWS_HIDDEN_EVENT,
} from '../../../contracts/host/telemetry/events/transcripts.ts';
import type { rebuildLifecycleReport } from '../../../contracts/host/telemetry/reports/box.ts';
import type { reconciliationReport } from '../../../contracts/host/telemetry/reports/transcripts.ts';
import type { Reported } from '../../../contracts/host/telemetry/reportShape.ts';
import type { Level, Telemetry } from '../../telemetry/telemetry.ts';

type Catalog = typeof TELEMETRY_EVENT_CATALOG;
type Fields<Event extends keyof Catalog> = EventFields<Catalog[Event]>;
type ReportOf<Kind extends CoordinatorReport['kind']> = CoordinatorReport & { kind: Kind };

/** One line of telemetry about the box, with the level that it deserves. */
export interface BoxRecord<Event extends keyof Catalog = keyof Catalog> {
  event: Event;
  level: Level;
  metadata: Fields<Event>;
}

const recordOf = <Event extends keyof Catalog>(
  event: Event,
  isWarning: boolean,
  metadata: Fields<Event>,
): BoxRecord<Event> => ({ event, level: isWarning ? 'warn' : 'info', metadata });

export const sendRecord = (
  { record }: Pick<Telemetry, 'record'>,
  { event, level, metadata }: BoxRecord,
): void => record(event, level, metadata);

export const gatewayCallRecord = (call: ReportOf<'gateway-call'>) =>
  recordOf(BOX_REACHABILITY_EVENT, call.outcome !== 'ok', {
    outcome: token(call.outcome),
    method: brandedErrorClass(call.method),
    latency_ms: Math.round(call.latencyMs),
    base_url_kind: token(call.baseUrlKind),
    http_status: call.httpStatus,
    cause: brandedFailureCode(call.causeSummary),
    cluster: token(call.cluster),
  });

/** Which side answers the transcript reads of Bots in the box. It changes when the backend's watch fails. */
export const transcriptSourceRecord = ({ source }: ReportOf<'transcript-source'>) =>
  recordOf(DESKTOP_COORDINATOR_LIFECYCLE_EVENT, false, { outcome: token(`transcripts_from_${source}`) });

export const rebuildLifecycleRecord = (report: Reported<typeof rebuildLifecycleReport>): BoxRecord =>
  report.kind === 'escalation'
    ? recordOf(BOX_REBUILD_ESCALATION_EVENT, report.action === 'shown', {
        action: token(report.action),
        escalation: token(report.escalation),
        kind: token(report.rebuildKind),
        elapsed_ms: Math.round(report.elapsedMs),
      })
    : recordOf(BOX_REBUILD_PENDING_STALL_EVENT, true, {
        kind: token(report.rebuildKind),
        has_ack: report.hasAck,
        stream_attached: report.streamAttached,
        elapsed_ms: Math.round(report.elapsedMs),
      });

/** If a resync takes longer than this, the user has seen an outdated list. */
const SLOW_RESYNC_MS = 10_000;

export function reconciliationRecord(report: Reported<typeof reconciliationReport>): BoxRecord {
  switch (report.kind) {
    case 'transcript_store_parity':
      return transcriptParityRecord(report);
    case 'replica_resync':
      return recordOf(
        REPLICA_RESYNC_EVENT,
        report.outcome === 'abandoned' || report.durationMs > SLOW_RESYNC_MS,
        {
          replica: token(report.replica),
          outcome: token(report.outcome),
          attempts: Math.round(report.attempts),
          duration_ms: Math.round(report.durationMs),
          buffer_overflowed: report.bufferOverflowed,
          epoch_changed: report.epochChanged,
        },
      );
    case 'send_journal_restore':
      return recordOf(SEND_JOURNAL_RESTORE_EVENT, isOneOf(['parked', 'failed'], report.outcome), {
        outcome: token(report.outcome),
        phase: token(report.phase),
        age_ms: Math.round(report.ageMs),
        record_count: Math.round(report.recordCount),
      });
    case 'transcript_window_rows_hidden':
      return recordOf(TRANSCRIPT_WINDOW_ROWS_HIDDEN_EVENT, true, {
        agent_id: brandedOrInvalidId(report.agentId),
        reason: token(report.reason),
        harness: token(report.harness),
        row_kind: token(report.rowKind),
        hidden_rows: Math.round(report.hiddenRows),
        twin_ids: Math.round(report.twinIds),
      });
  }
}

export const settingsResyncedRecord = (resync: { failedSteps: string[]; durationMs: number }) =>
  recordOf(RESYNC_COMPLETED_EVENT, resync.failedSteps.length > 0, {
    replica: brandLiteralEnum('host_settings'),
    outcome: token(resync.failedSteps.join('|') || 'ok'),
    duration_ms: resync.durationMs,
  });

export const transcriptParityRecord = (parity: Omit<ReportOf<'transcript-store-parity'>, 'kind'>) =>
  recordOf(TRANSCRIPT_PARITY_EVENT, parity.mismatched + parity.missing + parity.extra > 0, {
    agent_id: brandedOrInvalidId(parity.agentId),
    gateway_entries: Math.round(parity.gatewayEntries),
    store_entries: Math.round(parity.storeEntries),
    matched: Math.round(parity.matched),
    mismatched: Math.round(parity.mismatched),
    missing: Math.round(parity.missing),
    extra: Math.round(parity.extra),
    stale_tail: Math.round(parity.staleTail),
    read_reason: token(parity.readReason),
    painted: parity.painted,
  });

const STREAM_DOWN_REASONS = ['stall-timeout', 'forced-reconnect', ...TRANSPORT_KINDS] as const;

export function streamDownRecord(
  { reason, cause, generation }: Omit<ReportOf<'stream-down'>, 'kind'>,
  lifetimeMs: number | undefined,
) {
  const error = gatewayFailureToTambError(reason, { causeSummary: cause ?? undefined });
  return recordOf(TRANSPORT_STREAM_DOWN_EVENT, reason === 'stall-timeout', {
    ...(error && tambErrorTags(error)),
    reason: token(isOneOf(STREAM_DOWN_REASONS, reason) ? reason : 'unknown'),
    cause: cause === null ? undefined : reconnectCause(cause),
    generation,
    stream_lifetime_ms: lifetimeMs === undefined ? undefined : Math.round(lifetimeMs),
  });
}

/** A coordinator that ends so soon will hardly do better the next time. */
const SHORT_UPTIME_MS = 10_000;

const EXIT_CODE_CLASSES = new Map<number, string>([
  [COORDINATOR_EXIT_CODES.settledClean, 'clean'],
  [COORDINATOR_EXIT_CODES.fault, 'fault'],
  [COORDINATOR_EXIT_CODES.bootstrapRejected, 'bootstrap_rejected'],
]);

export const coordinatorExitedRecord = (exit: {
  code: number;
  uptimeMs: number;
  relaunchSeq: number;
}): BoxRecord => ({
  event: DESKTOP_COORDINATOR_LIFECYCLE_EVENT,
  level: exit.uptimeMs < SHORT_UPTIME_MS ? 'error' : 'warn',
  metadata: {
    outcome: brandLiteralEnum('exited'),
    exit_code_class: token(EXIT_CODE_CLASSES.get(exit.code) ?? (exit.code > 128 ? 'signal' : 'other')),
    uptime_ms: Math.round(exit.uptimeMs),
    relaunch_seq: exit.relaunchSeq,
  },
});

export const coordinatorRelaunchedRecord = (relaunch: { delayMs: number; relaunchSeq: number }) =>
  recordOf(DESKTOP_COORDINATOR_LIFECYCLE_EVENT, false, {
    outcome: brandLiteralEnum('relaunched'),
    delay_ms: Math.round(relaunch.delayMs),
    relaunch_seq: relaunch.relaunchSeq,
  });

/** Codes of the usual failures, in plain words. */
const WATCH_REASONS = {
  Canceled: 'stopped',
  Unavailable: 'unreachable',
  DeadlineExceeded: 'timeout',
  Unauthenticated: 'signed_out',
} as const;
const WATCH_FAILURES_TO_WARN = 3;

/** How the watch on a rebuild fares. */
export interface WatchPhase {
  phase: 'dropped' | 'recovered' | 'watch_exhausted';
  errorClass?: string;
  consecutiveFailures: number;
}

export function watchPhaseRecord({ phase, errorClass, consecutiveFailures }: WatchPhase) {
  const reason = isKeyOf(WATCH_REASONS, errorClass) ? WATCH_REASONS[errorClass] : undefined;
  const isPuzzling = phase === 'dropped' && !reason && consecutiveFailures >= WATCH_FAILURES_TO_WARN;
  return recordOf(BOX_MIGRATION_WATCH_EVENT, phase === 'watch_exhausted' || isPuzzling, {
    phase: token(phase),
    error_class: brandedErrorClass(errorClass),
    reason: token(reason),
    consecutive_failures: consecutiveFailures,
  });
}

/** The registered error behind a failure on the way to the gateway. */
export function gatewayFailureToTambError(
  kind: string,
  { causeSummary, httpStatus }: { causeSummary?: string | undefined; httpStatus?: number | undefined },
): TambErrorRecord | undefined {
  const errno = /\bE[A-Z_]+$/.exec(causeSummary ?? '')?.[0];
  switch (kind) {
    case 'refused':
      return TambError.gatewayRefused({ errno });
    case 'dns':
      return TambError.gatewayDns({ errno });
    case 'timeout':
      return TambError.gatewayTimeout({ errno });
    case 'network':
      return TambError.gatewayNetwork({ errno });
    case 'no_storage':
      return TambError.boxAccessDenied();
    case 'access_denied':
      return TambError.gatewayAccessDenied({ httpStatus });
    case 'http_5xx':
      return httpStatus === undefined ? undefined : TambError.gatewayHttp5xx({ httpStatus });
    case 'pod_hibernated':
      return TambError.gatewayPodHibernated({ httpStatus });
    default:
      return undefined;
  }
}
