import { createBufferedReporter } from '../foundation/log/bufferedReporter.ts';
import type { EventFields } from '../contracts/host/telemetry/eventFields.ts';
import {
  DESKTOP_COORDINATOR_HANDOFF_EVENT,
  DESKTOP_EGRESS_TUNNEL_EVENT,
  DESKTOP_GPU_INFO_EVENT,
  DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT,
  DESKTOP_QUIT_EVENT,
  DESKTOP_STARTUP_EVENT,
  type desktopEvents,
} from '../contracts/host/telemetry/events/desktop.ts';

/** The event that each kind of report becomes. */
export const DESKTOP_REPORT_EVENTS = {
  desktopStartup: DESKTOP_STARTUP_EVENT,
  desktopCoordinatorHandoff: DESKTOP_COORDINATOR_HANDOFF_EVENT,
  desktopLocalExecLifecycle: DESKTOP_LOCAL_EXEC_LIFECYCLE_EVENT,
  desktopEgressTunnel: DESKTOP_EGRESS_TUNNEL_EVENT,
  desktopGpuInfo: DESKTOP_GPU_INFO_EVENT,
  desktopQuit: DESKTOP_QUIT_EVENT,
} as const;

export type DesktopReportKind = keyof typeof DESKTOP_REPORT_EVENTS;
export type DesktopReportLevel = 'info' | 'warn';
export type DesktopReportFields<Kind extends DesktopReportKind> = EventFields<
  (typeof desktopEvents)[(typeof DESKTOP_REPORT_EVENTS)[Kind]]
>;
type Report<Kind extends DesktopReportKind> = (
  level: DesktopReportLevel,
  fields: DesktopReportFields<Kind>,
) => void;

export type DesktopReportSink = <Kind extends DesktopReportKind>(
  kind: Kind,
  ...report: Parameters<Report<Kind>>
) => void;

/** Takes the host's reports from the first moment on, and holds them until telemetry has started. */
export interface DesktopReportBuffer {
  attach(sink: DesktopReportSink): void;
  reportDesktopStartup: Report<'desktopStartup'>;
  reportDesktopCoordinatorHandoff: Report<'desktopCoordinatorHandoff'>;
  reportDesktopLocalExecLifecycle: Report<'desktopLocalExecLifecycle'>;
  reportDesktopEgressTunnel: Report<'desktopEgressTunnel'>;
  reportDesktopGpuInfo: Report<'desktopGpuInfo'>;
  reportDesktopQuit: Report<'desktopQuit'>;
}

export function createDesktopReportBuffer(): DesktopReportBuffer {
  const reporter = createBufferedReporter<Parameters<DesktopReportSink>>({
    capacity: 100,
    overflow: 'drop-oldest',
    // A report that can't be taken must not hold up the others.
    onReplayFailure: () => {},
  });
  const reportOf =
    <Kind extends DesktopReportKind>(kind: Kind): Report<Kind> =>
    (level, fields) =>
      reporter.report(kind, level, fields);

  return {
    attach: reporter.install,
    reportDesktopStartup: reportOf('desktopStartup'),
    reportDesktopCoordinatorHandoff: reportOf('desktopCoordinatorHandoff'),
    reportDesktopLocalExecLifecycle: reportOf('desktopLocalExecLifecycle'),
    reportDesktopEgressTunnel: reportOf('desktopEgressTunnel'),
    reportDesktopGpuInfo: reportOf('desktopGpuInfo'),
    reportDesktopQuit: reportOf('desktopQuit'),
  };
}
