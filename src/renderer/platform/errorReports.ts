import { createBufferedReporter } from '../../foundation/log/bufferedReporter.ts';

export interface ErrorContext {
  /** In kebab-case: the part of the app that dealt with the failure. Reports carry it as `tamb_area`. */
  area: string;
  /** `warning` for failures that belong to daily life. */
  level?: 'error' | 'warning';
  tags?: Readonly<Record<string, string>>;
  contexts?: Readonly<Record<string, Readonly<Record<string, unknown>>>>;
}

/** Where reports go, once crash reporting has started. */
export type ErrorClient = (error: unknown, context: ErrorContext) => void;

const reporter = createBufferedReporter<Parameters<ErrorClient>>({
  capacity: 50,
  overflow: 'drop-newest',
  onReplayFailure: () => {},
});

let hasClient = false;

// LATER(crash-reports): each window installs its client at the start.
/** The new client first hears what was reported before it came. */
export function installErrorClient(client: ErrorClient | null): void {
  hasClient = client !== null;
  reporter.install(client);
}

/** For failures that were dealt with and still must be seen. Never throws. */
export function captureError(error: unknown, context: ErrorContext): void {
  if (!hasClient) print(error, context);
  try {
    reporter.report(error, context);
  } catch {
    // A failed report must not disturb the caller, who is dealing with another failure.
  }
}

const print = (error: unknown, { area, level = 'error' }: ErrorContext) =>
  console[level === 'warning' ? 'warn' : 'error'](`[tamb] ${area}:`, error);

/** For actions that nobody waits for: their failure is reported instead of lost. */
export function reportOutcome(area: string, outcome: Promise<unknown>): void {
  outcome.then(
    (result) => {
      if (isFailure(result)) captureError(result.error, { area });
    },
    (error: unknown) => captureError(error, { area }),
  );
}

const isFailure = (result: unknown): result is { ok: false; error: unknown } =>
  typeof result === 'object' && result !== null && 'ok' in result && result.ok === false;
