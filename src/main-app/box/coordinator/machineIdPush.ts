import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { CoordinatorMainDataLegs } from './mainDataLegs.ts';

/** Tells a new coordinator which computer this is, for which prompts wait. The id stays the same for the run. */
export async function pushMachineIdToCoordinator({
  legs: { legs, hasLiveSession },
  getMachineId,
}: {
  legs: Pick<CoordinatorMainDataLegs, 'legs' | 'hasLiveSession'>;
  getMachineId(): Promise<string>;
}): Promise<void> {
  try {
    const machineId = await getMachineId();
    if (hasLiveSession()) await legs.setSenderMachineId({ machineId });
  } catch (error) {
    reportDesktopEdgeFailure('coordinator-port', 'push', error);
  }
}
