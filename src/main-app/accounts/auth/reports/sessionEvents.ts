import { findSystemErrno } from '../../../../foundation/errors/errorCause.ts';
import { TambError, type TambErrorRecord, tambErrorTags } from '../../../../foundation/errors/tambError.ts';
import { logFields } from '../../../../foundation/log/logFields.ts';
import { brandLiteralEnum } from '../../../../foundation/log/telemetryValues.ts';
import type { Level, Telemetry } from '../../../telemetry/telemetry.ts';
import type { RefreshFailure } from '../credentials/refreshRequest.ts';

export type RevokeCause = 'user_action' | 'account_refused' | 'refresh_refused';

/** What happens to a signed-in session. */
export type SessionEvent =
  | { kind: 'refresh_failed'; failure: RefreshFailure }
  | { kind: 'refresh_recovered'; consecutiveFailures: number; degradedMs: number }
  | { kind: 'rotation_rescued' }
  | { kind: 'signed_out'; cause: RevokeCause; isDurable: boolean }
  | { kind: 'keychain_unavailable' };

const MOST_FAILURES = 100;
const DEGRADED_BUCKETS_MS = [10_000, 60_000, 600_000, 3_600_000, 86_400_000];

/** The token of the session goes along, so that the report arrives under the right account. */
export function reportSessionEvent(
  telemetry: Pick<Telemetry, 'recordSession'>,
  event: SessionEvent,
  accessToken: string,
  onSettled?: () => void,
): void {
  const { level, metadata } = describeSessionEvent(event);
  telemetry.recordSession(level, metadata, accessToken, onSettled);
}

export const telemetryCauseOf = (cause: RevokeCause) =>
  brandLiteralEnum(cause === 'user_action' ? 'user_logout' : cause);

function describeSessionEvent(event: SessionEvent): {
  level: Level;
  metadata: Parameters<Telemetry['recordSession']>[1];
} {
  const phase = brandLiteralEnum(event.kind);
  switch (event.kind) {
    case 'refresh_failed':
      return { level: 'warn', metadata: { phase, ...tambErrorTags(errorOfRefresh(event.failure)) } };
    case 'refresh_recovered':
      return {
        level: 'info',
        metadata: {
          phase,
          consecutive_failures: Math.min(event.consecutiveFailures, MOST_FAILURES),
          degraded_ms: DEGRADED_BUCKETS_MS.findLast((from) => event.degradedMs >= from) ?? 0,
        },
      };
    case 'rotation_rescued':
      return { level: 'info', metadata: { phase } };
    case 'signed_out': {
      const error = event.cause === 'refresh_refused' ? TambError.sessionRefreshRejected() : undefined;
      return {
        level: error || !event.isDurable ? 'warn' : 'info',
        metadata: logFields({
          phase,
          cause: telemetryCauseOf(event.cause),
          durable: event.isDurable,
          ...(error && tambErrorTags(error)),
        }),
      };
    }
    case 'keychain_unavailable':
      return {
        level: 'warn',
        metadata: { phase, ...tambErrorTags(TambError.sessionSecretsUnavailable()) },
      };
  }
}

function errorOfRefresh(failure: RefreshFailure): TambErrorRecord {
  switch (failure.kind) {
    case 'network':
      return TambError.sessionRefreshUnavailable({ errno: findSystemErrno(failure.error) });
    case 'http':
      return TambError.sessionRefreshUnavailable({ httpStatus: failure.httpStatus });
    case 'policy-violation':
      return TambError.sessionRefreshRejected({ httpStatus: 403 });
    case 'malformed':
      return TambError.sessionRefreshMalformed();
  }
}
