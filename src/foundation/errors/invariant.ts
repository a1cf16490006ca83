/** Set by the build. Sources that run without one are in development. */
declare const IS_PACKAGED_BUILD: boolean | undefined;
const isPackaged = typeof IS_PACKAGED_BUILD === 'boolean' && IS_PACKAGED_BUILD;

const STRIPPED_MESSAGE =
  'Invariant violation (message stripped in packaged builds; the stack identifies the site)';

export class TambInvariantViolation extends Error {
  override name = 'TambInvariantViolation';
}

/** Says where an invariant broke, and never what its message held. */
export interface InvariantReport {
  name: string;
  frame: string | null;
}

type InvariantReporter = (report: InvariantReport) => void;
let installedReporter: InvariantReporter | null = null;

/** For assumptions that only a fault in the app can break. Failures that are to be expected have types instead. */
export function invariant(condition: unknown, message: string | (() => string)): asserts condition {
  if (condition) return;
  const text = () => (typeof message === 'string' ? message : message());
  const violation = new TambInvariantViolation(isPackaged ? STRIPPED_MESSAGE : text());
  Error.captureStackTrace(violation, invariant);
  try {
    installedReporter?.({ name: violation.name, frame: firstFrameOf(violation) });
  } catch {
    // The violation is what the caller must see.
  }
  throw violation;
}

/** Returns what uninstalls the reporter. */
export function installInvariantReporter(reporter: InvariantReporter): () => void {
  invariant(!installedReporter, 'installInvariantReporter: a reporter is already installed');
  installedReporter = reporter;
  return () => {
    if (installedReporter === reporter) installedReporter = null;
  };
}

function firstFrameOf({ name, message, stack = '' }: Error): string | null {
  const header = message ? `${name}: ${message}` : name;
  if (!stack.startsWith(header)) return null;
  const lines = stack.slice(header.length).split('\n');
  return lines.map((line) => line.trim()).find((line) => line.startsWith('at ')) ?? null;
}
