import type { LogSink } from '../../foundation/log/consoleLogSink.ts';
import type { DesktopReportBuffer } from '../desktopReports.ts';
import type { startupTimelineFields } from './timelineLegs.ts';

/** Where the time of a start went, for telemetry and for whoever looks at the terminal. */
export const createTimelineReport =
  (report: DesktopReportBuffer['reportDesktopStartup'], log: LogSink) =>
  (fields: ReturnType<typeof startupTimelineFields>): void => {
    const measured = Object.fromEntries(Object.entries(fields).filter(([, duration]) => duration !== null));
    report('info', measured);
    log.log(null, { timestamp: Date.now(), level: 'info', message: 'start-up, in ms', metadata: measured });
  };
