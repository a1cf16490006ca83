import type { Routine } from '../../../contracts/coordinator/routine.ts';

/** A run that the user asked for, from the request to a moment after its end. */
export type RunFlight =
  | { phase: 'awaiting'; previousRunId: string | null }
  | { phase: 'running'; runId: string }
  | { phase: 'cooldown' };

export const lastManualRunOf = (routine: Routine | undefined) =>
  routine?.runs.find(({ trigger }) => trigger === 'manual');

/** How the flight stands by a new list. Null: its routine is gone. */
export function flightAfter(flight: RunFlight, routine: Routine | undefined): RunFlight | null {
  if (!routine) return null;
  if (flight.phase === 'awaiting') {
    const run = lastManualRunOf(routine);
    if (!run || run.id === flight.previousRunId) return flight;
    return run.status === 'running' ? { phase: 'running', runId: run.id } : { phase: 'cooldown' };
  }
  if (flight.phase === 'cooldown') return flight;
  const isRunning = routine.runs.some(({ id, status }) => id === flight.runId && status === 'running');
  return isRunning ? flight : { phase: 'cooldown' };
}
