import { type FaultReport, parseFaultReport } from '../contracts/bridges/faultReport.ts';
import { FAULT_CHANNEL } from '../contracts/bridges/pageChannels.ts';
import type { Channels } from '../desktop-runtime/contract/channels.ts';
import { reportDesktopEdgeFailureClass } from '../foundation/errors/edgeFailures.ts';
import type { ReliabilityReports } from './reliability/reliabilityReports.ts';
import type { TrustedPages } from './windows/trustedPages.ts';

/** Takes fault reports from the app's pages, from the first one on: a page that fails early gives no other sign. */
export function hearPageFaults(
  channels: Pick<Channels, 'onNote'>,
  { getTrustedContents }: Pick<TrustedPages, 'getTrustedContents'>,
  reliability: Pick<ReliabilityReports, 'report'>,
): void {
  channels.onNote(FAULT_CHANNEL, (from, value) => {
    const report = getTrustedContents(from) && parseFaultReport(value);
    if (!report) return;
    reliability.report(report);
    reportDesktopEdgeFailureClass('renderer', legOf(report), report.errorClass);
  });
}

function legOf(report: FaultReport): string {
  switch (report.kind) {
    case 'preload_failed':
      return 'bridge';
    case 'renderer_fault':
      return report.origin.replaceAll('_', '-');
    case 'entrypoint_error':
      return `view-${report.phase.replaceAll('_', '-')}`;
  }
}
