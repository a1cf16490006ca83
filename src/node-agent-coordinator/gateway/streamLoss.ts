import { classifyGatewayFailure } from './failures.ts';
import { type GatewayPause, OFFLINE_CAUSE } from './pause.ts';

/** Cancels an attempt or a wait, so that a new connection begins at once. */
export class StreamInterruption extends Error {
  override name = 'StreamInterruption';
  readonly forcedCause: string | null;

  constructor(forcedCause: string | null) {
    super('The event stream is being restarted.');
    this.forcedCause = forcedCause;
  }
}

export class StreamStalledError extends Error {
  override name = 'StreamStalledError';

  constructor() {
    super('The event stream went silent.');
  }
}

/** Why an open stream was lost, in the few words that reports have for it. */
export function gatewayDisconnectReason(
  failure: unknown,
  pause: GatewayPause,
): { reason: string; cause: string | null } {
  const pauseCause = pause.cause();
  if (pauseCause !== null) return { reason: 'box_blocked', cause: reportedCause(pauseCause) };
  if (failure instanceof StreamStalledError) return { reason: 'stall-timeout', cause: null };
  if (pause.isInducedOffline()) return { reason: 'forced-reconnect', cause: reportedCause(OFFLINE_CAUSE) };
  if (failure instanceof StreamInterruption)
    return { reason: 'forced-reconnect', cause: failure.forcedCause };
  const { outcome, causeSummary } = classifyGatewayFailure(failure);
  return { reason: outcome, cause: reportedCause(causeSummary) };
}

/** Names of classes and system errors pass; anything that could hold more doesn't. */
const reportedCause = (cause: string) => (/^[\w.:|/-]{1,64}$/.test(cause) ? cause : 'unknown');
