import { createBufferedReporter } from '../log/bufferedReporter.ts';
import { brandedErrorClass, brandLiteralEnum, type TelemetryText } from '../log/telemetryValues.ts';
import { errorLogTag } from './errorText.ts';

/** Words in kebab-case that say where in the desktop a failure happened. */
export type ReportFailure = (area: string, leg: string, error: unknown) => void;

export type EdgeFailureConsumer = (area: string, leg: string, errorClass: TelemetryText) => void;

const reporter = createBufferedReporter<Parameters<EdgeFailureConsumer>>({
  capacity: 100,
  overflow: 'drop-oldest',
  onReplayFailure: () => {},
});

/** Until a consumer is there, the latest failures wait for it. */
export const installEdgeFailureReporter = (consumer: EdgeFailureConsumer | null): void =>
  reporter.install(consumer);

/** For failures that were handled and still must be seen. Only the error's class is kept. Never throws. */
export const reportDesktopEdgeFailure: ReportFailure = (area, leg, error) =>
  report(area, leg, () => errorLogTag(error));

/** The same for a failure that is known by its class alone. */
export const reportDesktopEdgeFailureClass = (area: string, leg: string, errorClass: string): void =>
  report(area, leg, () => errorClass);

function report(area: string, leg: string, errorClass: () => string): void {
  try {
    reporter.report(area, leg, brandedErrorClass(errorClass()) ?? brandLiteralEnum('other'));
  } catch {
    // Whoever reports is already dealing with one failure.
  }
}
