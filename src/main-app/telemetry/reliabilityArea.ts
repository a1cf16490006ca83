import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../foundation/lazy.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { BoxArea } from '../box/area.ts';
import type { HostArea } from '../hostArea.ts';
import type { Telemetry } from './telemetry.ts';

export interface ReliabilityDeps extends Pick<Accounts, 'access' | 'admission' | 'tracker'> {
  core: HostCore;
  telemetry: Telemetry;
  box: Pick<BoxArea, 'onCoordinatorReport'>;
}

/** The record of how the app runs, and the traces of what it does. With telemetry turned off, neither exists. */
export function createReliabilityArea(deps: ReliabilityDeps): HostArea & {
  /** Called when the start is complete: until then signals wait, and none of this is loaded. */
  begin(): void;
} {
  const { core } = deps;
  if (core.environment.telemetryDisabled) {
    core.reliability.attach(null);
    return {
      name: 'reliability',
      handlers: [],
      noteAccountDeparted: null,
      noteTeamChanged: null,
      begin() {},
    };
  }
  const reliability = lazy(async () => (await import('./startReliability.ts')).startReliability(deps));
  const reportFailure = (leg: string) => (error: unknown) =>
    reportDesktopEdgeFailure('reliability', leg, error);
  /** Few runs have a traced window, and the tracer takes a while to load. */
  const tracing = lazy(async () => (await import('./tracing/startTracing.ts')).startTracing(deps));
  let isTraced = false;

  return {
    name: 'reliability',
    handlers: [],
    noteAccountDeparted: null,
    noteTeamChanged: null,
    begin() {
      reliability().catch(reportFailure('start'));
      core.tracedPages.onPort((port) => {
        isTraced = true;
        tracing()
          .then(({ attach }) => attach(port))
          .catch(reportFailure('start-tracing'));
      });
    },
    async finishBeforeQuit() {
      const finish = async (part: Promise<{ finish(): Promise<void> }>) => (await part).finish();
      await Promise.all([finish(reliability()), isTraced && finish(tracing())]);
    },
  };
}
