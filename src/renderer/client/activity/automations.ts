import { type Routine, routinesIn } from '../../../contracts/coordinator/routine.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { flightAfter, lastManualRunOf, type RunFlight } from './runFlights.ts';

const COOLDOWN_MS = 1500;
/** The end of a run on the server isn't announced. */
const RUN_POLL_MS = 3000;

export interface RoutineRef {
  agentId: string;
  automationId: string;
}

export const routineKeyOf = ({ agentId, automationId }: RoutineRef): string => `${agentId}/${automationId}`;

export interface AutomationsDeps {
  source: Pick<
    CoordinatorSource,
    'getAgentAutomations' | 'setAgentAutomationEnabled' | 'deleteAgentAutomation' | 'runAgentAutomationNow'
  >;
  clock: Clock;
}

/** The routines of each Bot, and the runs that the user has asked for. */
export function createAutomationsStore({ source, clock }: AutomationsDeps) {
  const flights = createCell<ReadonlyMap<string, RunFlight>>(new Map(), { name: 'automations.flights' });
  const opened = createCell<RoutineRef | null>(null, { name: 'automations.opened' });
  const wanted = new Set<string>();
  const resets = createStaleGuard();
  const lists = createKeyedResource<Routine[]>({
    name: 'automations',
    lifetime: 'revalidate',
    unavailableCodes: ['source/capability-unavailable'],
    clock,
    async read(id, signal) {
      wanted.add(id);
      return routinesIn(await source.getAgentAutomations({ id }, { signal }));
    },
  });
  const find = ({ agentId, automationId }: RoutineRef) =>
    shownValue(lists.snapshotsFor(agentId).get())?.find(({ id }) => id === automationId);
  const wait = (delayMs: number) => new Promise<void>((resolve) => clock.schedule(delayMs, resolve));

  function setFlight(routine: RoutineRef, flight: RunFlight | null): void {
    const next = new Map(flights.get());
    if (flight) next.set(routineKeyOf(routine), flight);
    else next.delete(routineKeyOf(routine));
    flights.set(next);
  }
  /** Until the run has ended, or can't be told any more. */
  async function follow(routine: RoutineRef, asked: RunFlight, wasReset: () => boolean): Promise<void> {
    let flight: RunFlight | null = asked;
    while (flight && !wasReset()) {
      // Not through the store, whose read gives way to the one that the run itself sets off.
      const read = await source.getAgentAutomations({ id: routine.agentId }).then(routinesIn, () => null);
      if (wasReset()) return;
      if (!read) break;
      flight = flightAfter(
        flight,
        read.find(({ id }) => id === routine.automationId),
      );
      if (flight?.phase !== 'running') break;
      lists.refresh(routine.agentId);
      setFlight(routine, flight);
      await wait(RUN_POLL_MS);
    }
    if (wasReset()) return;
    lists.refresh(routine.agentId);
    setFlight(routine, { phase: 'cooldown' });
    await wait(COOLDOWN_MS);
  }
  async function install(agentId: string, write: Promise<unknown[]>): Promise<void> {
    const wasReset = resets.watch();
    try {
      const list = await write;
      if (!wasReset()) lists.replace(agentId, routinesIn(list));
    } finally {
      // Answers may overtake each other, and a write whose answer was lost may have landed.
      if (!wasReset()) lists.refresh(agentId);
    }
  }

  return {
    snapshotsFor: lists.snapshotsFor,
    refresh: lists.refresh,
    reread: lists.reread,
    flights,
    /** The routine whose details the pane shows. */
    opened,
    noteAutomationsChanged(agentId: string): void {
      if (wanted.has(agentId)) lists.refresh(agentId);
    },
    setEnabled: ({ agentId, automationId }: RoutineRef, isEnabled: boolean) =>
      install(agentId, source.setAgentAutomationEnabled({ id: agentId, automationId, isEnabled })),
    remove: ({ agentId, automationId }: RoutineRef) =>
      install(agentId, source.deleteAgentAutomation({ id: agentId, automationId })),
    /** Sends nothing while an earlier request of the routine is under way. */
    async runNow(routine: RoutineRef): Promise<void> {
      if (flights.get().has(routineKeyOf(routine))) return;
      const wasReset = resets.watch();
      const flight: RunFlight = {
        phase: 'awaiting',
        previousRunId: lastManualRunOf(find(routine))?.id ?? null,
      };
      setFlight(routine, flight);
      try {
        await source.runAgentAutomationNow({ id: routine.agentId, automationId: routine.automationId });
        await follow(routine, flight, wasReset);
      } finally {
        if (!wasReset()) setFlight(routine, null);
      }
    },
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset() {
      resets.invalidate();
      wanted.clear();
      flights.set(new Map());
      opened.set(null);
      lists.reset();
    },
    dispose() {
      resets.invalidate();
      lists.dispose();
    },
  };
}
