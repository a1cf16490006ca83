import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { findSystemErrno, isOfflineConnectivityError } from '../../foundation/errors/errorCause.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';

/** Codes by which a page tells a connection that is down from a fault. */
const CONNECTIVITY_CODES = {
  timeout: 'connectivity/timeout',
  network: 'connectivity/network',
} as const;

const TIMEOUT = /\b(?:timed out|timeout|deadline exceeded|deadline_exceeded|etimedout)\b/;
const NETWORK = /\b(?:failed to fetch|network error|network request failed|fetch failed)\b/;

/** Null for a failure that has nothing to do with the connection. */
export function classifyConnectivityError(error: unknown): EdgeCallFailure | null {
  const detail = errorMessage(error);
  const kind = kindOf(error, detail.toLowerCase());
  return kind && new EdgeCallFailure({ code: CONNECTIVITY_CODES[kind], detail });
}

function kindOf(error: unknown, text: string): keyof typeof CONNECTIVITY_CODES | null {
  if (findSystemErrno(error) === 'ETIMEDOUT') return 'timeout';
  if (isOfflineConnectivityError(error)) return 'network';
  if (TIMEOUT.test(text)) return 'timeout';
  return NETWORK.test(text) ? 'network' : null;
}
