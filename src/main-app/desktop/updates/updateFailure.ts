import type { UpdateFailure } from '../../../contracts/host/updateStatus.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { findSystemErrno } from '../../../foundation/errors/errorCause.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { UpdateIntegrityError } from './download/resumableDownload.ts';
import { MalformedFeedError, UpdateHttpStatusError } from './download/updateFeed.ts';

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

/** These codes speak of the disk, and never of the connection. */
const DISK_CODES = ['ENOSPC', 'EDQUOT', 'EROFS', 'EIO', 'EACCES', 'ENOENT'];

export function updateFailureOf(error: unknown): UpdateFailure {
  if (error instanceof UpdateFailureError) return error.failure;
  if (error instanceof UpdateHttpStatusError) return { kind: 'feed_http_status', httpStatus: error.status };
  if (error instanceof MalformedFeedError) return { kind: 'feed_malformed' };
  if (error instanceof UpdateIntegrityError) return { kind: 'installer_signature_invalid' };
  if (isOneOf(DISK_CODES, findSystemErrno(error))) return { kind: 'staging_failed' };
  return { kind: 'feed_fetch_failed' };
}
