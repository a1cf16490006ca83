import { Code, ConnectError } from '@connectrpc/connect';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';
import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';

/** The user is signed out, so there is nobody to read for. */
export class SignedOutError extends Error {
  override name = 'SignedOutError';
  constructor() {
    super('Transcripts on the server need a signed-in user');
  }
}

/** The backend serves no transcripts to this user. */
export const isDisabledRefusal = (error: unknown): boolean =>
  error instanceof ConnectError && error.code === Code.FailedPrecondition;

export const isCancellation = (error: unknown): boolean =>
  error instanceof ConnectError
    ? error.code === Code.Canceled
    : error instanceof Error && error.name === 'AbortError';

/** Whether it was the way to the backend that failed, and not the backend that refused. */
export function isBackendUnreachable(error: unknown): boolean {
  if (error instanceof DeadlineExceededError || findSystemErrno(error)) return true;
  if (!(error instanceof ConnectError)) return false;
  // What `fetch` throws for a broken connection.
  return (
    error.code === Code.Unavailable ||
    error.code === Code.DeadlineExceeded ||
    error.cause instanceof TypeError
  );
}
