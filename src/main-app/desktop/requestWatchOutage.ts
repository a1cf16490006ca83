import { boundedTelemetryToken, brandedId, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import type { DesktopReportBuffer } from '../../main-core/desktopReports.ts';

// LATER(telemetry): the daemon's outages are reported through this.

/** Longer than this, the user's Bots must have noticed. */
const WARNING_MS = 5 * 60_000;

type EndReason = 'lifetime' | 'stall' | 'silent' | 'network-change' | 'error' | 'unauthorized';

/** A time in which the process that acts on this computer heard nothing from the server. */
export interface RequestWatchOutage {
  machineId: string;
  outcome: string;
  startedBy?: string;
  startCause?: string;
  lastCause?: string;
  outageMs: number;
  /** Length of the outage, without the time in which the computer slept. */
  outageMonoMs?: number;
  lastStreamMs?: number;
  attempts?: number;
  dialMs?: number;
  longestDialMs?: number;
  channelMissingMs?: number;
  /** How often the stream ended for each reason. */
  ends: Readonly<Record<EndReason, number>>;
  tickLateMaxMs?: number;
  tickMonoLateMaxMs?: number;
  quietMaxMs?: number;
  quietPhase?: string;
}

export function reportRequestWatchOutage(
  outage: RequestWatchOutage,
  report: DesktopReportBuffer['reportDesktopLocalExecLifecycle'],
): void {
  const { ends } = outage;
  report(outage.outageMs >= WARNING_MS ? 'warn' : 'info', {
    phase: brandLiteralEnum('watch_outage'),
    machine_id: brandedId(outage.machineId),
    outcome: boundedTelemetryToken(outage.outcome),
    started_by: boundedTelemetryToken(outage.startedBy),
    start_cause: boundedTelemetryToken(outage.startCause),
    last_cause: boundedTelemetryToken(outage.lastCause),
    outage_ms: outage.outageMs,
    outage_mono_ms: outage.outageMonoMs,
    last_stream_ms: outage.lastStreamMs,
    attempts: outage.attempts,
    dial_ms: outage.dialMs,
    longest_dial_ms: outage.longestDialMs,
    channel_missing_ms: outage.channelMissingMs,
    lifetime_ends: ends.lifetime,
    stall_ends: ends.stall,
    silent_ends: ends.silent,
    network_change_ends: ends['network-change'],
    error_ends: ends.error,
    unauthorized_ends: ends.unauthorized,
    tick_late_max_ms: outage.tickLateMaxMs,
    tick_mono_late_max_ms: outage.tickMonoLateMaxMs,
    quiet_max_ms: outage.quietMaxMs,
    quiet_phase: boundedTelemetryToken(outage.quietPhase),
  });
}
