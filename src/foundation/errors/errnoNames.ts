import { brandedEnumOf } from '../log/telemetryValues.ts';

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

export const reportedErrnoName = brandedEnumOf(REPORTED_ERRNO_NAMES, 'E_OTHER');
