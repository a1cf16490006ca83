import { isOneOf, isUnknownRecord } from '../validate/records.ts';

/** The first code along the chain of causes that has the wanted form. */
function findCode(thrown: unknown, form: RegExp): string | undefined {
  const visited = new Set<unknown>();
  let link = thrown;
  while (isUnknownRecord(link) && !visited.has(link)) {
    if (typeof link.code === 'string' && form.test(link.code)) return link.code;
    visited.add(link);
    link = link.cause;
  }
  return undefined;
}

/** Such as ENOENT. */
export const findSystemErrno = (thrown: unknown) => findCode(thrown, /^E[A-Z_]+$/);

/** A system code, or one of the HTTP client's own. */
export const findNetworkErrorCode = (thrown: unknown) => findCode(thrown, /^(?:E[A-Z_]+|UND_ERR_[A-Z_]+)$/);

export const findErrorCodeToken = (thrown: unknown) => findCode(thrown, /^[A-Z][A-Z0-9_]*$/);

export const isOfflineConnectivityError = (thrown: unknown): boolean =>
  isOneOf(['ECONNREFUSED', 'ECONNRESET', 'ENOTFOUND', 'EAI_AGAIN'], findSystemErrno(thrown));

export const isMissingPathError = (thrown: unknown): boolean =>
  isOneOf(['ENOENT', 'ENOTDIR'], findSystemErrno(thrown));
