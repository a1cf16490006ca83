import { ACCOUNT_CHANGED } from '../../contracts/host/persistedSlices.ts';
import { createBufferedReporter } from '../../foundation/log/bufferedReporter.ts';
import { ClientError } from '../../foundation/resources/clientFailure.ts';

export interface ErrorContext {
  /** In kebab-case: the part of the app that dealt with the failure. Reports carry it as `tamb_area`. */
  area: string;
  /** `warning` for failures that are to be expected. */
  level?: 'error' | 'warning';
  tags?: Readonly<Record<string, string>>;
  contexts?: Readonly<Record<string, Readonly<Record<string, unknown>>>>;
  /** How it got here; `handled` when left out. */
  origin?: 'handled' | 'error' | 'unhandled_rejection';
}

/**
 * The account has left, which ends everything that was begun for it. That is no failure, and nothing to tell the next
 * account.
 */
export const isAccountChangedError = (error: unknown): boolean =>
  error instanceof ClientError && error.failure.code === ACCOUNT_CHANGED;

/** Where reports go, once crash reporting has started. */
export type ErrorClient = (error: unknown, context: ErrorContext) => void;

const reporter = createBufferedReporter<Parameters<ErrorClient>>({
  capacity: 50,
  overflow: 'drop-newest',
  onReplayFailure: () => {},
});

/**
 * The new client first gets the reports from before it came, and then the number of those that there was no room for.
 */
export const installErrorClient = (client: ErrorClient | null, onDropped?: (count: number) => void): void =>
  reporter.install(client, onDropped);

/** For failures that were dealt with and still must be seen. Never throws. */
export function captureError(error: unknown, context: ErrorContext): void {
  if (isAccountChangedError(error)) return;
  print(error, context);
  report(error, context);
}

/** For what nothing caught. The browser has printed it. */
export const captureUncaught = (error: unknown, origin: 'error' | 'unhandled_rejection'): void =>
  report(error, { area: 'window', origin });

function report(error: unknown, context: ErrorContext): void {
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
