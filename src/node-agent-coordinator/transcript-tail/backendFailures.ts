import { Code, ConnectError } from '@connectrpc/connect';
import { isBackendUnreachable } from '../../foundation/errors/backendUnreachable.ts';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';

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

/** Wider than for a single call: a stream also times out, or breaks halfway, for which `fetch` throws a `TypeError`. */
export const isWayToBackendLost = (error: unknown): boolean =>
  isBackendUnreachable(error) ||
  findSystemErrno(error) !== undefined ||
  (error instanceof ConnectError &&
    (error.code === Code.DeadlineExceeded || error.cause instanceof TypeError));
