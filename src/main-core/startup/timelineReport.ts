import type { LogSink } from '../../foundation/log/consoleLogSink.ts';
import type { CertificateMark } from '../../foundation/network/systemCertificates.ts';
import type { DesktopReportBuffer } from '../desktopReports.ts';
import type { startupTimelineFields } from './timelineLegs.ts';

const markedAt = (mark: CertificateMark): number | undefined =>
  performance.getEntriesByName(mark)[0]?.startTime;

/** Reported beside the legs when a start needed the system's certificate authorities. */
function certificatesMs(): { certificates?: number } {
  const [startedAt, endedAt] = [markedAt('certificates_started'), markedAt('certificates_ended')];
  return startedAt === undefined || endedAt === undefined
    ? {}
    : { certificates: Math.round(endedAt - startedAt) };
}

/** Where the time of a start went, for telemetry and the terminal. */
export const createTimelineReport =
  (report: DesktopReportBuffer['reportDesktopStartup'], log: LogSink) =>
  (fields: ReturnType<typeof startupTimelineFields>): void => {
    const measured = Object.fromEntries(Object.entries(fields).filter(([, duration]) => duration !== null));
    report('info', measured);
    const metadata = { ...measured, ...certificatesMs() };
    log.log(null, { timestamp: Date.now(), level: 'info', message: 'start-up, in ms', metadata });
  };
