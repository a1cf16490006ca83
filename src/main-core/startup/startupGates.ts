import { reportDesktopEdgeFailureClass } from '../../foundation/errors/edgeFailures.ts';
import { IDLE_LEGACY_WRITER, type RetirementOptions, retireIdleLegacyHost } from './legacyHostRetirement.ts';
import { type MoveOptions, offerMoveToApplications } from './moveToApplications.ts';

export type StartupGateResult = 'continue-bootstrap' | 'stop-bootstrap';

/** What may end a start before any window opens. Whatever goes wrong here, the start goes on. */
export async function runStartupGates(options: RetirementOptions & MoveOptions): Promise<StartupGateResult> {
  if ((await retireIdleLegacyHost(options)) === 'stop-bootstrap') return 'stop-bootstrap';
  if (options.dataRootSettlement?.reason === IDLE_LEGACY_WRITER)
    reportDesktopEdgeFailureClass('local-exec', 'legacy-retirement', 'retirement-declined');
  return offerMoveToApplications(options);
}
