import { randomUUID } from 'node:crypto';
import { DurableFileRefusedError } from '../../foundation/durable/durableFile.ts';
import { getDurableMachineId } from '../../foundation/durable/machineId.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';

const known = new Map<string, string>();

/** Stays the same for the run, also when the file can't be read and a new id has to stand in. */
export async function getOrCreateMachineId(path: string): Promise<string> {
  const machineId = known.get(path) ?? readMachineId(path);
  known.set(path, machineId);
  return machineId;
}

function readMachineId(path: string): string {
  try {
    return getDurableMachineId(path);
  } catch (failure) {
    if (!(failure instanceof DurableFileRefusedError)) throw failure;
    reportDesktopEdgeFailure('secret-store', 'machine-id', failure);
    return randomUUID();
  }
}
