import { isNonEmptyText } from '../validate/bounded.ts';

/** The error's message, with the paths that it names cut to their last segment. */
export const redactedErrorMessage = (thrown: unknown): string =>
  thrown instanceof Error ? cutPaths(thrown.message, pathsOf(thrown)) : String(thrown);

/** Gives the value back as it is, unless it is an error whose text shows where its files lie. */
export function redactErrorPaths(thrown: unknown): unknown {
  if (!(thrown instanceof Error)) return thrown;
  const paths = pathsOf(thrown);
  const message = cutPaths(thrown.message, paths);
  const stack = thrown.stack && cutPaths(thrown.stack, paths);
  if (message === thrown.message && stack === thrown.stack) return thrown;

  const redacted = new Error(message);
  redacted.name = thrown.name;
  redacted.stack = stack;
  const { code, errno, syscall } = thrown as NodeJS.ErrnoException;
  for (const [name, value] of Object.entries({ code, errno, syscall }))
    if (value !== undefined) Object.assign(redacted, { [name]: value });
  return redacted;
}

/** Longest first, so that a path isn't broken up by one that it contains. */
const pathsOf = (error: Error & { path?: unknown; dest?: unknown }): string[] =>
  [error.path, error.dest].filter(isNonEmptyText).sort((a, b) => b.length - a.length);

const cutPaths = (text: string, paths: string[]): string =>
  paths.reduce((cut, path) => cut.replaceAll(path, () => lastSegmentOf(path)), text);

const lastSegmentOf = (path: string): string =>
  path.split(/[/\\]/).findLast((segment) => segment !== '') ?? path;
