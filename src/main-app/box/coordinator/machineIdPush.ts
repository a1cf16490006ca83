import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { CoordinatorMainDataLegs } from './mainDataLegs.ts';

/** Tells a new coordinator which computer this is. Prompts wait for that. The id stays the same for the run. */
export async function pushMachineIdToCoordinator({
  legs: { legs, hasLiveSession },
  getMachineId,
}: {
  legs: Pick<CoordinatorMainDataLegs, 'legs' | 'hasLiveSession'>;
  getMachineId(): Promise<string>;
}): Promise<void> {
  const reported = (area: string, leg: string) => (error: unknown) =>
    reportDesktopEdgeFailure(area, leg, error);
  const machineId = await getMachineId().catch(reported('secret-store', 'machine-id'));
  if (machineId !== undefined && hasLiveSession())
    await legs.setSenderMachineId({ machineId }).catch(reported('coordinator-port', 'push'));
}
