import { Code, ConnectError } from '@connectrpc/connect';
import { findSystemErrno } from '../../../foundation/errors/errorCause.ts';
import { DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';

const UNREACHABLE_ERRNOS = [
  'ECONNREFUSED',
  'ECONNRESET',
  'ECONNABORTED',
  'EPIPE',
  'ETIMEDOUT',
  'ENETDOWN',
  'ENETUNREACH',
  'EHOSTDOWN',
  'EHOSTUNREACH',
  'ENOTFOUND',
  'EAI_AGAIN',
] as const;

/** Whether the backend, or the way there, is down. A refusal shows that somebody is there. */
export function isBackendUnreachable(error: unknown): boolean {
  if (error instanceof DeadlineExceededError || isConnectError(error, Code.Unavailable)) return true;
  if (error instanceof TypeError && error.message === 'fetch failed') return true;
  if (isOneOf(UNREACHABLE_ERRNOS, findSystemErrno(error))) return true;
  // A proxy on the way answers in plain HTTP.
  return error instanceof ConnectError && /\bHTTP 5\d\d\b/.test(error.rawMessage);
}
