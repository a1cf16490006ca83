import { isOneOf } from '../validate/records.ts';

/** The system errors that reports name. */
export const REPORTED_ERRNO_NAMES = [
  'ECONNREFUSED',
  'ECONNRESET',
  'ECONNABORTED',
  'ETIMEDOUT',
  'EPIPE',
  'ENETRESET',
  'ENETDOWN',
  'ENETUNREACH',
  'EHOSTUNREACH',
  'EHOSTDOWN',
  'EAI_AGAIN',
  'ENOTFOUND',
  'EADDRINUSE',
  'EACCES',
  'EPERM',
  'ENOENT',
  'ENOSPC',
  'EDQUOT',
  'EROFS',
  'EBUSY',
  'EMFILE',
  'EIO',
] as const;

export type ReportedErrnoName = (typeof REPORTED_ERRNO_NAMES)[number] | 'E_OTHER';

export const reportedErrnoName = (name: string): ReportedErrnoName =>
  isOneOf(REPORTED_ERRNO_NAMES, name) ? name : 'E_OTHER';
