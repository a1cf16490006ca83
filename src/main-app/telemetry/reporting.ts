import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../foundation/lazy.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import { createLateSenders } from './lateSenders.ts';
import { createOverlapMeter, type OverlapMeter } from './overlapMeter.ts';
import type { Senders } from './telemetry.ts';

export type ReportingAccounts = Pick<Accounts, 'access' | 'admission' | 'tracker'>;

/** What this computer reports about how the app runs. With telemetry turned off, none of it exists. */
export interface Reporting {
  senders: Senders | null;
  overlap: OverlapMeter;
  areaFor(accounts: ReportingAccounts): HostArea & {
    /** Called when the start is complete: until then reports wait, and none of this is loaded. */
    begin(): void;
  };
}

export function createReporting(core: HostCore): Reporting {
  const senders = core.environment.telemetryDisabled ? null : createLateSenders(core.clock.now);
  const overlap = createOverlapMeter(core.clock);
  return {
    senders,
    overlap,
    areaFor(accounts) {
      if (!senders) {
        core.crashReports.attach(null);
        return {
          name: 'reporting',
          handlers: [],
          noteAccountDeparted: null,
          noteTeamChanged: null,
          begin: () =>
            void import('./forgetReports.ts')
              .then(({ forgetReports }) => forgetReports(core))
              .catch((error: unknown) => reportDesktopEdgeFailure('telemetry', 'forget', error)),
        };
      }
      const started = lazy(async () => {
        const { startReporting } = await import('./startReporting.ts');
        return startReporting({ core, senders, overlap, ...accounts });
      });
      return {
        name: 'reporting',
        handlers: [],
        noteAccountDeparted: null,
        noteTeamChanged: null,
        begin: () =>
          void started().catch((error: unknown) => reportDesktopEdgeFailure('telemetry', 'start', error)),
        // An app that quits right after its start has reports to send, too.
        finishBeforeQuit: async () => (await started()).finish(),
      };
    },
  };
}
