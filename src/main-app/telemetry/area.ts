import type { HostArea } from '../hostArea.ts';
import { type ReportHandlerDeps, reportHandlers } from './reportHandlers.ts';

/** The way out for what pages and host report. */
export const createTelemetryArea = (deps: ReportHandlerDeps): HostArea => ({
  name: 'telemetry',
  handlers: [reportHandlers(deps)],
});
