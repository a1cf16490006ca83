import { errorClassOf } from '../../../../foundation/errors/errorText.ts';
import {
  boundedTelemetryToken,
  brandedErrorClass,
  brandedId,
  brandLiteralEnum,
} from '../../../../foundation/log/telemetryValues.ts';
import type { Level, Telemetry } from '../../../telemetry/telemetry.ts';
import type { PollGiveUp } from '../login/loginPoll.ts';

export type LoginFailureCause = 'superseded' | 'cancelled' | 'timeout' | 'policy_refused' | 'error';

/** One step of a sign-in. Plain sign-ins name no flow. */
export type SignInEvent =
  | { phase: 'login_started' | 'login_completed'; flow?: 'add-account' | undefined }
  | { phase: 'login_failed'; cause: LoginFailureCause; flow?: 'add-account' | undefined }
  | { phase: 'signed_out'; cause: string }
  | { phase: 'switch_completed' }
  | { phase: 'switch_failed'; cause: string }
  | { phase: 'team_state'; outcome: string }
  | { phase: 'restore'; outcome: 'unsettled' | 'logged_out' }
  | { phase: 'restore'; outcome: 'restored'; result: 'team_missing' | 'team_present' | 'team_unreadable' };

type SignInTelemetry = Pick<Telemetry, 'recordSignIn'>;

export function reportSignIn(telemetry: SignInTelemetry, event: SignInEvent): void {
  const { phase, cause, flow, outcome, result }: Partial<Record<string, string>> = event;
  telemetry.recordSignIn(levelOf(event), {
    phase: boundedTelemetryToken(phase),
    cause: boundedTelemetryToken(cause),
    flow: boundedTelemetryToken(flow),
    outcome: boundedTelemetryToken(outcome),
    result: boundedTelemetryToken(result),
  });
}

export function reportLoginPollGiveUp(telemetry: SignInTelemetry, giveUp: PollGiveUp): void {
  const { failure } = giveUp;
  telemetry.recordSignIn('warn', {
    phase: brandLiteralEnum('login_poll_gave_up'),
    uuid: brandedId(giveUp.uuid),
    elapsed_ms: giveUp.elapsedMs,
    reason: brandLiteralEnum(giveUp.reason),
    last_http_status: giveUp.lastHttpStatus,
    client_error_class: failure === undefined ? undefined : brandedErrorClass(errorClassOf(failure)),
    consecutive_error_count: giveUp.consecutiveErrorCount,
    poll_attempt_count: giveUp.pollAttemptCount,
  });
}

function levelOf(event: SignInEvent): Level {
  switch (event.phase) {
    case 'signed_out':
      return event.cause === 'user_logout' ? 'info' : 'warn';
    case 'team_state':
      return event.outcome.startsWith('stale_selection_') ? 'warn' : 'info';
    case 'login_failed':
      return event.cause === 'cancelled' || event.cause === 'superseded' ? 'info' : 'warn';
    case 'switch_failed':
      return 'warn';
    default:
      return 'info';
  }
}
