import { MCP_LISTING_EVENT } from '../../../contracts/host/telemetry/events/hostEdges.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import {
  boundedTelemetryToken as token,
  brandedErrorClass,
} from '../../../foundation/log/telemetryValues.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';

/** Why the backend is asked for the servers' tools. */
export type ListingCaller =
  'display' | 'mutation' | 'needs_auth_slot' | 'recovery' | 'tools' | 'bot_tools' | 'other';

/** How long people wait for their connectors, and for whom. */
export type ListingReport = { durationMs: number } & (
  | {
      stage: 'backend_read';
      caller: ListingCaller;
      serverCount: number;
      /** `recent`: another read had asked a moment before, and its answer is used. */
      source: 'new' | 'recent';
      isBounded: boolean;
      outcome: 'ok' | 'error' | 'deadline';
    }
  /** The box was slow, so Bots were told of the backend's tools alone. */
  | { stage: 'box_deferred'; serverCount: number; hostedMs: number }
  | { stage: 'box_settled'; serverCount: number; outcome: 'listed' | 'failed' }
  | { stage: 'discovery_failed'; error: unknown; servedStale: boolean }
);

export type ReportListing = (report: ListingReport) => void;

export const createListingReports =
  ({ record }: Pick<Telemetry, 'record'>): ReportListing =>
  (report) => {
    const { stage, durationMs } = report;
    const isFailure =
      stage === 'discovery_failed' ||
      ('outcome' in report && (report.outcome === 'error' || report.outcome === 'failed'));
    record(MCP_LISTING_EVENT, isFailure ? 'warn' : 'info', {
      stage: token(stage),
      duration_ms: Math.round(durationMs),
      ...('serverCount' in report && { server_count: report.serverCount }),
      ...('outcome' in report && { outcome: token(report.outcome) }),
      ...(stage === 'backend_read' && {
        caller: token(report.caller),
        source: token(report.source),
        bounded_wait: report.isBounded,
      }),
      ...(stage === 'box_deferred' && { hosted_ms: Math.round(report.hostedMs) }),
      ...(stage === 'discovery_failed' && {
        error_class: brandedErrorClass(errorLogTag(report.error)),
        stale_served: report.servedStale,
      }),
    });
  };
