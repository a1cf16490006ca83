import { Code, ConnectError } from '@connectrpc/connect';
import { findSystemErrno } from './errorCause.ts';
import { DeadlineExceededError } from '../timing/deadline.ts';
import { isOneOf } from '../validate/records.ts';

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
  if (error instanceof DeadlineExceededError) return true;
  if (error instanceof TypeError && error.message === 'fetch failed') return true;
  if (isOneOf(UNREACHABLE_ERRNOS, findSystemErrno(error))) return true;
  if (!(error instanceof ConnectError)) return false;
  // A proxy on the way answers in plain HTTP.
  if (error.code === Code.Unavailable || /\bHTTP 5\d\d\b/.test(error.rawMessage)) return true;
  return isBackendUnreachable(error.cause);
}
