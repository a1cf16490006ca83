import type { LogSink } from '../../foundation/log/consoleLogSink.ts';
import type { CertificateMark } from '../../foundation/network/systemCertificates.ts';
import type { DesktopReportBuffer } from '../desktopReports.ts';
import type { startupTimelineFields } from './timelineLegs.ts';

const markedAt = (mark: CertificateMark): number | undefined =>
  performance.getEntriesByName(mark)[0]?.startTime;

/** Beside the legs, in a start that needed the authorities of the system. */
function certificatesMs(): { certificates?: number } {
  const [startedAt, endedAt] = [markedAt('certificates_started'), markedAt('certificates_ended')];
  return startedAt === undefined || endedAt === undefined
    ? {}
    : { certificates: Math.round(endedAt - startedAt) };
}

/** Where the time of a start went, for telemetry and for whoever looks at the terminal. */
export const createTimelineReport =
  (report: DesktopReportBuffer['reportDesktopStartup'], log: LogSink) =>
  (fields: ReturnType<typeof startupTimelineFields>): void => {
    const measured = Object.fromEntries(Object.entries(fields).filter(([, duration]) => duration !== null));
    report('info', measured);
    const metadata = { ...measured, ...certificatesMs() };
    log.log(null, { timestamp: Date.now(), level: 'info', message: 'start-up, in ms', metadata });
  };
