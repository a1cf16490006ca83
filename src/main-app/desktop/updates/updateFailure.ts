import type { UpdateFailure } from '../../../contracts/host/updateStatus.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { MalformedFeedError, UpdateHttpStatusError } from '../../../main-core/updates/updateFeed.ts';

/** A failure that the pages have words for. */
export class UpdateFailureError extends TambDomainError {
  override name = 'UpdateFailureError';
  readonly failure: UpdateFailure;

  constructor(failure: UpdateFailure, message: string, cause?: unknown) {
    super(message);
    this.failure = failure;
    if (cause !== undefined) this.cause = cause;
  }
}

export function updateFailureOf(error: unknown): UpdateFailure {
  if (error instanceof UpdateFailureError) return error.failure;
  if (error instanceof UpdateHttpStatusError) return { kind: 'feed_http_status', httpStatus: error.status };
  if (error instanceof MalformedFeedError) return { kind: 'feed_malformed' };
  return { kind: 'feed_fetch_failed' };
}
