import { Code, ConnectError } from '@connectrpc/connect';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { parseRetryAfterHeaderMs } from '../../../foundation/validate/retryAfter.ts';
import { ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { backendHeaders, type FailureHint, failureHints } from '../../../contracts/host/backendWire.ts';

/** The backend won't let this account do it. The text is the backend's, and meant for the user. */
export class AccessRefusedError extends TambDomainError {
  override name = 'AccessRefusedError';
}

export const isConnectError = (error: unknown, ...codes: readonly Code[]): error is ConnectError =>
  error instanceof ConnectError && codes.includes(error.code);

/** Waits for a removal. What somebody else has removed before counts as removed. */
export const ignoreNotFound = async (removal: Promise<unknown>): Promise<void> => {
  await removal.catch((error: unknown) => {
    if (!isConnectError(error, Code.NotFound)) throw error;
  });
};

export const isRateLimitConnectError = (error: unknown): error is ConnectError =>
  isConnectError(error, Code.ResourceExhausted);

/** Whether the same call may well succeed a little later. */
export const isTransientConnectError = (error: unknown): error is ConnectError =>
  isConnectError(error, Code.Unavailable, Code.DeadlineExceeded, Code.Aborted, Code.ResourceExhausted);

export const getConnectRetryAfterMs = (error: unknown, nowMs = Date.now()): number | undefined =>
  error instanceof ConnectError
    ? parseRetryAfterHeaderMs(error.metadata.get(backendHeaders.retryAfter), nowMs)
    : undefined;

/** Names the case where a code alone says too little. */
export function failureHintOf(error: unknown): FailureHint | undefined {
  const hint = error instanceof ConnectError ? error.metadata.get(backendHeaders.failureHint) : null;
  return isOneOf(failureHints, hint) ? hint : undefined;
}

export function classifyAccessRefusal(error: unknown): AccessRefusedError | undefined {
  if (!isConnectError(error, Code.PermissionDenied)) return undefined;
  const [details] = error.findDetails(ErrorDetailsSchema);
  return new AccessRefusedError(details?.details?.detail || error.rawMessage, { cause: error });
}
