import type { TunnelMode } from '../../../contracts/host/egressTunnelWire.ts';
import { brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import type { DesktopReportFields, DesktopReportLevel } from '../../../main-core/desktopReports.ts';
import type { PrivateRefusal } from './destinations/destination.ts';

export type RecheckReason = 'reachable' | 'resume' | 'unlock';
export type StaleReason = RecheckReason | 'claim' | 'liveness';
export type DetachReason = 'occupied' | 'closed' | 'stale' | 'replaced' | 'stopped' | 'released';
/** What last gave reason to think that the box can be reached. */
export type WakeTrigger = 'start' | 'reconnect' | 'claim' | 'policy' | 'resume' | 'unlock';

export type TunnelEvent =
  | { phase: 'attached'; mode: TunnelMode; wakeTrigger?: WakeTrigger; sinceWakeMs?: number | undefined }
  | { phase: 'connecting_ended'; outcome: DetachReason; durationMs: number }
  | { phase: 'detached'; reason: DetachReason; attachedMs: number }
  | { phase: 'stale_reset'; reason: StaleReason; reconnect: TunnelMode; silentMs: number }
  | ({ phase: 'refused_private'; count: number } & PrivateRefusal);

type Fields = DesktopReportFields<'desktopEgressTunnel'>;

const MOST_REPORTED_REFUSALS = 10_000;

export const tunnelReportOf = (
  event: TunnelEvent,
  isForcedByAdmin: boolean,
): [DesktopReportLevel, Fields] => [
  event.phase === 'stale_reset' || event.phase === 'refused_private' ? 'warn' : 'info',
  {
    phase: brandLiteralEnum(event.phase),
    ...fieldsOf(event),
    ...(isForcedByAdmin && { forced_by_admin: true }),
  },
];

const wholeMs = (durationMs: number) => Math.max(0, Math.round(durationMs));

function fieldsOf(event: TunnelEvent): Fields {
  switch (event.phase) {
    case 'attached':
      return {
        mode: brandLiteralEnum(event.mode),
        wake_trigger: brandLiteralEnum(event.wakeTrigger ?? 'start'),
        ...(event.sinceWakeMs !== undefined && { since_running_ms: wholeMs(event.sinceWakeMs) }),
      };
    case 'connecting_ended':
      return { outcome: brandLiteralEnum(event.outcome), duration_ms: wholeMs(event.durationMs) };
    case 'detached':
      return { reason: brandLiteralEnum(event.reason), attached_ms: wholeMs(event.attachedMs) };
    case 'stale_reset':
      return {
        reason: brandLiteralEnum(event.reason),
        reconnect: brandLiteralEnum(event.reconnect),
        silent_ms: wholeMs(event.silentMs),
      };
    case 'refused_private':
      return {
        refusal: brandLiteralEnum(event.refusal),
        address_class: brandLiteralEnum(event.addressClass),
        count: Math.min(event.count, MOST_REPORTED_REFUSALS),
      };
  }
}
