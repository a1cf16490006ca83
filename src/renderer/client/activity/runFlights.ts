/**
 * The runs that the user asked for. A flight is `awaiting` from the press until a list shows its run, `running` until
 * a list shows that run ended, and cools down for a moment after that. While there is one, a press sends nothing.
 */
import type { Routine } from '../../../contracts/coordinator/routine.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export interface RoutineRef {
  agentId: string;
  automationId: string;
}

export const routineKeyOf = ({ agentId, automationId }: RoutineRef): string => `${agentId}/${automationId}`;

export type RunFlight = RoutineRef &
  /** `previousRunId`: undefined while it isn't known what the user has run before. */
  (
    | { phase: 'awaiting'; previousRunId: string | null | undefined; acceptedAtRead?: number }
    | { phase: 'running'; runId: string }
    | { phase: 'cooldown' }
  );

const COOLDOWN_MS = 1500;

/** Scheduled runs count as the webhook's, since only the user's own runs have a known trigger. */
export const lastRunOf = (routine: Routine | undefined, by: 'user' | 'webhook') =>
  routine?.runs.find(({ trigger }) => (trigger === 'manual') === (by === 'user'));

/** `routine` is null after a read that failed. */
function flightAfter(flight: RunFlight, routine: Routine | null, readNumber: number): RunFlight {
  const { agentId, automationId } = flight;
  const ended: RunFlight = { agentId, automationId, phase: 'cooldown' };
  if (flight.phase === 'cooldown') return flight;
  if (flight.phase === 'running')
    return routine?.runs.some(({ id, status }) => id === flight.runId && status === 'running')
      ? flight
      : ended;
  if (flight.previousRunId === undefined) return flight;
  const run = lastRunOf(routine ?? undefined, 'user');
  if (run && run.id !== flight.previousRunId)
    return run.status === 'running' ? { agentId, automationId, phase: 'running', runId: run.id } : ended;
  // A read that began before the request was accepted can't know of the run.
  return readNumber > (flight.acceptedAtRead ?? Infinity) ? ended : flight;
}

export function createRunFlights(clock: Clock) {
  const cell = createCell<ReadonlyMap<string, RunFlight>>(new Map(), { name: 'automations.flights' });
  const of = (routine: RoutineRef) => cell.get().get(routineKeyOf(routine));
  function set(routine: RoutineRef, flight: RunFlight | null): void {
    const next = new Map(cell.get());
    if (flight) next.set(routineKeyOf(routine), flight);
    else next.delete(routineKeyOf(routine));
    cell.set(next);
    if (flight?.phase !== 'cooldown') return;
    createDelayPolicy({ name: 'routine-run-cooldown', delayMs: COOLDOWN_MS, clock }).arm(() => {
      if (of(routine)?.phase === 'cooldown') set(routine, null);
    });
  }

  return {
    snapshots: cell,
    /** False while the routine has a flight. */
    begin(routine: RoutineRef): boolean {
      if (of(routine)) return false;
      set(routine, { ...routine, phase: 'awaiting', previousRunId: undefined });
      return true;
    },
    /** Takes the routine as it is before the request leaves. */
    noteListed(routine: RoutineRef, listed: Routine | undefined): void {
      const flight = of(routine);
      if (flight?.phase === 'awaiting')
        set(routine, { ...flight, previousRunId: lastRunOf(listed, 'user')?.id ?? null });
    },
    noteAccepted(routine: RoutineRef, acceptedAtRead: number): void {
      const flight = of(routine);
      if (flight?.phase === 'awaiting') set(routine, { ...flight, acceptedAtRead });
    },
    noteRefused(routine: RoutineRef): void {
      if (of(routine)?.phase !== 'cooldown') set(routine, null);
    },
    /** `list` is null after a read that failed. */
    reconcile(agentId: string, list: readonly Routine[] | null, readNumber: number): void {
      for (const flight of cell.get().values()) {
        if (flight.agentId !== agentId) continue;
        const routine = list && list.find(({ id }) => id === flight.automationId);
        const next = routine === undefined ? null : flightAfter(flight, routine, readNumber);
        if (next !== flight) set(flight, next);
      }
    },
    reset: () => cell.set(new Map()),
  };
}
