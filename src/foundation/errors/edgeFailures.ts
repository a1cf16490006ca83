import { createBufferedReporter } from '../log/bufferedReporter.ts';
import { TambDomainError } from './domainError.ts';
import { brandedErrorClass, brandLiteralEnum, type TelemetryText } from '../log/telemetryValues.ts';
import { errorLogTag } from './errorText.ts';

/** Words in kebab-case that say where in the desktop a failure happened. */
export type ReportFailure = (area: string, leg: string, error: unknown) => void;

export type EdgeFailureConsumer = (area: string, leg: string, errorClass: TelemetryText) => void;

/** For a developer's log. The error may hold what the user wrote, so it never leaves this computer. */
export type EdgeFailureLog = (failure: {
  area: string;
  leg: string;
  errorClass: string;
  error?: unknown;
}) => void;

const buffer = { capacity: 100, overflow: 'drop-oldest', onReplayFailure: () => {} } as const;
const reporter = createBufferedReporter<Parameters<EdgeFailureConsumer>>(buffer);
const logger = createBufferedReporter<Parameters<EdgeFailureLog>>(buffer);

/** Installs what takes the failures. It first gets the latest of those that came before. */
export const installEdgeFailureReporter = (consumer: EdgeFailureConsumer | null): void =>
  reporter.install(consumer);

export const installEdgeFailureLog = (log: EdgeFailureLog | null): void => logger.install(log);

/** For failures that were handled and still must be seen. The consumer gets only the error's class. Never throws. */
export const reportDesktopEdgeFailure: ReportFailure = (area, leg, error) => {
  if (error instanceof TambDomainError && error.isExpected) return;
  report(area, leg, () => errorLogTag(error), error);
};

/** The same for a failure that is known by its class alone. */
export const reportDesktopEdgeFailureClass = (area: string, leg: string, errorClass: string): void =>
  report(area, leg, () => errorClass);

function report(area: string, leg: string, classOf: () => string, error?: unknown): void {
  try {
    const errorClass = classOf();
    reporter.report(area, leg, brandedErrorClass(errorClass) ?? brandLiteralEnum('other'));
    logger.report({ area, leg, errorClass, error });
  } catch {
    // A failed report must not disturb the caller, who is dealing with another failure.
  }
}
