import { findErrorCodeToken } from '../../foundation/errors/errorCause.ts';
import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { LinkPreviewTooLarge } from '../link-fetch/boundedGet.ts';
import { LinkPreviewRefusal } from '../link-fetch/publicUrl.ts';

export class PageStatusFailure extends Error {
  override name = 'PageStatusFailure';
  readonly status: number;
  constructor(status: number) {
    super(`The page answered with status ${status}.`);
    this.status = status;
  }
}

export type FetchMissReason = 'refused' | 'too-large' | 'timeout' | 'page-http' | 'network';

export const isSuccess = (statusCode: number): boolean => statusCode >= 200 && statusCode <= 299;

/** Why a site gave nothing. Any other failure is a fault of ours, and is thrown again. */
export function missReasonOf(failure: unknown): FetchMissReason {
  if (failure instanceof LinkPreviewRefusal) return 'refused';
  if (failure instanceof LinkPreviewTooLarge) return 'too-large';
  if (failure instanceof DeadlineExceededError) return 'timeout';
  if (failure instanceof PageStatusFailure) return 'page-http';
  // Sockets, the resolver, TLS and the HTTP parser all give a code.
  if (!(failure instanceof TypeError) && findErrorCodeToken(failure)) return 'network';
  throw failure;
}

/** Whether the same answer is to be expected next time. */
export const isLasting = (failure: unknown): boolean =>
  failure instanceof LinkPreviewRefusal ||
  (failure instanceof PageStatusFailure && [401, 403, 404, 410].includes(failure.status));
