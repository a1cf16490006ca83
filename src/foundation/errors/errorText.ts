import { findSystemErrno } from './errorCause.ts';

export const errorMessage = (thrown: unknown): string =>
  thrown instanceof Error ? thrown.message : String(thrown);

/** Anybody can name an error, so only what looks like a class counts as its name. */
export const errorClassName = (name: string): string => (/^[A-Z]\w{0,63}$/.test(name) ? name : 'Error');

export const errorClassOf = (thrown: unknown): string =>
  thrown instanceof Error ? errorClassName(thrown.name) : typeof thrown;

/** The short tag of log lines: what kind of failure it is, and nothing of what it says. */
export function errorLogTag(thrown: unknown): string {
  const ownCode = thrown instanceof Error && 'code' in thrown ? thrown.code : undefined;
  return withCode(thrown, typeof ownCode === 'string' && ownCode ? ownCode : findSystemErrno(thrown));
}

/** Like the log tag, but with the system's codes only. */
export const errorClassText = (thrown: unknown): string => withCode(thrown, findSystemErrno(thrown));

const withCode = (thrown: unknown, code: string | undefined) =>
  thrown instanceof Error && code ? `${errorClassOf(thrown)} (${code})` : errorClassOf(thrown);
