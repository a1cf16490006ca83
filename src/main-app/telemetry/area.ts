import type { HostArea } from '../hostArea.ts';
import { type FeedbackDeps, feedbackHandlers } from './feedbackHandlers.ts';
import { type ReportHandlerDeps, reportHandlers } from './reportHandlers.ts';

/** The way out for what pages and host report, and for what the user writes about the app. */
export const createTelemetryArea = (deps: ReportHandlerDeps & FeedbackDeps): HostArea => ({
  name: 'telemetry',
  handlers: [reportHandlers(deps), feedbackHandlers(deps)],
  noteAccountDeparted: null,
  noteTeamChanged: null,
});
