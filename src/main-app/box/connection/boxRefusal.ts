import { Code } from '@connectrpc/connect';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { findNetworkErrorCode } from '../../../foundation/errors/errorCause.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import type { CoordinatorFailureMetadata } from '../../../contracts/coordinator/failureMetadata.ts';
import {
  SOURCE_FAILURE_CODES,
  type SourceFailure,
  TRANSPORT_KIND_OF_REFUSAL,
  type TransportKind,
} from '../../../contracts/coordinator/sourceFailure.ts';
import { TambAuthSignInRequiredError } from '../../accounts/auth/authErrors.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import {
  AccessRefusedError,
  getConnectRetryAfterMs,
  isConnectError,
  isTransientConnectError,
} from '../../accounts/backend/connectErrors.ts';

/** The user may not reach the box, for a reason that the pages show. */
export class BoxRefusedError extends TambDomainError {
  override name = 'BoxRefusedError';
  readonly metadata: CoordinatorFailureMetadata;

  constructor(message: string, metadata: CoordinatorFailureMetadata, options?: ErrorOptions) {
    super(message, options);
    this.metadata = metadata;
  }
}

/** Thrown while the app is paused and leaves the box alone. */
export class ClientPausedError extends BoxRefusedError {
  override name = 'ClientPausedError';

  constructor() {
    super('This app is paused and doesn’t connect to the box.', {
      kind: 'box-blocked',
      reason: 'client-pause',
      display: null,
    });
  }
}

/** Whether the failure says that a route known from before must not be used either. */
export const forbidsStoredRoute = (error: unknown): boolean =>
  error instanceof AccessRefusedError ||
  (error instanceof BoxRefusedError && !(error instanceof ClientPausedError));

/** Whether the failure says anything about the route, and not only about who asked for it. */
export const isNewsOfRoute = (error: unknown): boolean =>
  !(error instanceof ClientPausedError || error instanceof AccountChangedFailure);

/** Whether the box can't be reached by the last route either. A backend that gives no answer hasn't said so. */
export const endsRoute = (error: unknown): boolean =>
  isNewsOfRoute(error) &&
  !isTransientConnectError(error) &&
  !isConnectError(error, Code.Internal, Code.Unknown, Code.Canceled) &&
  findNetworkErrorCode(error) === undefined &&
  !(error instanceof Error && error.name === 'AbortError');

/** How the coordinator, and through it the pages, hear of a failure of the host. */
export function toSourceFailure(error: unknown): SourceFailure {
  const message = errorMessage(error);
  const failureMetadata = metadataOf(error);
  const retryAfterMs = getConnectRetryAfterMs(error);
  if (error instanceof Error && error.name === 'AbortError')
    return { code: SOURCE_FAILURE_CODES.cancelled, message };
  return {
    code: SOURCE_FAILURE_CODES.internal,
    message,
    transportKind: failureMetadata ? TRANSPORT_KIND_OF_REFUSAL[failureMetadata.kind] : transportKindOf(error),
    ...(failureMetadata && { failureMetadata }),
    ...(retryAfterMs !== undefined && { retryAfterMs }),
  };
}

function metadataOf(error: unknown): CoordinatorFailureMetadata | undefined {
  if (error instanceof BoxRefusedError) return error.metadata;
  return error instanceof AccessRefusedError ? { kind: 'access-denied' } : undefined;
}

function transportKindOf(error: unknown): TransportKind {
  if (error instanceof TambAuthSignInRequiredError || isConnectError(error, Code.Unauthenticated))
    return 'access_denied';
  if (isConnectError(error, Code.DeadlineExceeded)) return 'timeout';
  const code = findNetworkErrorCode(error);
  if (code === 'ECONNREFUSED') return 'refused';
  if (code === 'ENOTFOUND' || code === 'EAI_AGAIN') return 'dns';
  return code === undefined && isConnectError(error, Code.Unavailable, Code.Internal)
    ? 'http_5xx'
    : 'network';
}
