import { type RerunResult, type Routine, routinesIn } from '../../../contracts/coordinator/routine.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { WebhookField } from '../../../foundation/model/bots/agentPane.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { createRoutinePresence } from './routinePresence.ts';
import { createRunFlights, lastRunOf, type RoutineRef } from './runFlights.ts';

export interface OpenedRoutine extends RoutineRef {
  /** The field that a link pointed at, until it has been shown. */
  target?: WebhookField | undefined;
  /** Tells a request to open the routine from the last one, which may have been for the same routine. */
  request?: number;
}

export interface AutomationsDeps {
  source: Pick<
    CoordinatorSource,
    | 'getAgentAutomations'
    | 'setAgentAutomationEnabled'
    | 'deleteAgentAutomation'
    | 'runAgentAutomationNow'
    | 'runAutomationWebhook'
    | 'rerunAutomationFromCard'
  >;
  clock: Clock;
}

const argsOf = ({ agentId, automationId }: RoutineRef) => ({ id: agentId, automationId });

/** The routines of each Bot, and the runs that the user has asked for. */
export function createAutomationsStore({ source, clock }: AutomationsDeps) {
  const flights = createRunFlights(clock);
  // Reading an old conversation must not wake a box.
  const presence = createRoutinePresence(async (id) =>
    routinesIn(await source.getAgentAutomations({ id }, { demand: 'background' })),
  );
  const opened = createCell<OpenedRoutine | null>(null, { name: 'automations.opened' });
  let requests = 0;
  const writes = createKeyedTaskQueue();
  const resets = createStaleGuard();
  /** The number of each Bot's newest read. */
  const newestRead = new Map<string, number>();
  let readCount = 0;

  const lists = createKeyedResource<Routine[]>({
    name: 'automations',
    lifetime: 'revalidate',
    isShownOnRequest: true,
    unavailableCodes: [failureCodes.unavailable],
    clock,
    async read(id, signal, demand) {
      const readNumber = ++readCount;
      newestRead.set(id, readNumber);
      let list: Routine[] | null = null;
      try {
        list = routinesIn(await source.getAgentAutomations({ id }, { signal, demand }));
        return list;
      } finally {
        if (newestRead.get(id) === readNumber && !signal.aborted) flights.reconcile(id, list, readNumber);
      }
    },
  });

  function noteAutomationsChanged(agentId: string): void {
    if (newestRead.has(agentId)) lists.refresh(agentId);
    presence.noteChanged(agentId);
  }
  const readList = async (id: string) => routinesIn(await source.getAgentAutomations({ id }));
  /**
   * The routine before a new run, to tell that run from earlier ones. Read anew, since another window may have run it,
   * or nobody may have opened the list.
   */
  const readRoutine = async ({ agentId, automationId }: RoutineRef) =>
    (await readList(agentId)).find(({ id }) => id === automationId);
  /** A second request would run the routine twice, so the list of runs tells whether only the answer was lost. */
  const orAsRun = (
    { agentId, automationId }: RoutineRef,
    by: 'user' | 'webhook',
    { listed, call }: { listed: Routine | undefined; call: Promise<unknown> },
  ) =>
    withLostWriteCheck(
      call.then((): Routine[] => []),
      () => readList(agentId),
      (list) => {
        const run = lastRunOf(
          list.find(({ id }) => id === automationId),
          by,
        );
        return run !== undefined && run.id !== lastRunOf(listed, by)?.id;
      },
    );
  /** A Bot's writes take turns, so that the last press is the one that holds. */
  function write(
    id: string,
    call: () => Promise<unknown[]>,
    isAsWanted: (list: readonly Routine[]) => boolean,
  ): Promise<void> {
    const wasReset = resets.watch();
    return writes.run(id, async () => {
      if (wasReset()) return;
      try {
        const list = await withLostWriteCheck(
          call().then(routinesIn),
          () => readList(id),
          (now) => !wasReset() && isAsWanted(now),
        );
        if (!wasReset()) lists.replace(id, list);
      } finally {
        // A write whose answer was lost may have landed.
        if (!wasReset()) noteAutomationsChanged(id);
      }
    });
  }

  return {
    snapshotsFor: lists.snapshotsFor,
    refresh: lists.retry,
    /** Null when the Bot's routines have been read, or couldn't be. */
    firstRead: (agentId: string) =>
      lists.snapshotsFor(agentId).get().status === 'loading' ? lists.load(agentId) : null,
    reread: lists.reread,
    flights: flights.snapshots,
    /** The routine whose details are shown. */
    opened,
    /** Opens a routine from anywhere but its own row. */
    open: (routine: Omit<OpenedRoutine, 'request'>) => opened.set({ ...routine, request: ++requests }),
    presenceOf: presence.presenceOf,
    verifyAbsent: presence.verifyAbsent,
    noteAutomationsChanged,
    setEnabled: (routine: RoutineRef, isEnabled: boolean) =>
      write(
        routine.agentId,
        () => source.setAgentAutomationEnabled({ ...argsOf(routine), isEnabled }),
        (list) => list.find(({ id }) => id === routine.automationId)?.isEnabled === isEnabled,
      ),
    remove: (routine: RoutineRef) =>
      write(
        routine.agentId,
        () => source.deleteAgentAutomation(argsOf(routine)),
        (list) => !list.some(({ id }) => id === routine.automationId),
      ),
    /** Sends nothing while an earlier request of the routine is under way. `sessionId`: a thread that asks for it. */
    async runNow(routine: RoutineRef, sessionId?: string): Promise<void> {
      if (!flights.begin(routine)) return;
      const wasReset = resets.watch();
      try {
        const listed = await readRoutine(routine);
        if (wasReset()) return;
        flights.noteListed(routine, listed);
        const call = source.runAgentAutomationNow({ ...argsOf(routine), ...(sessionId && { sessionId }) });
        await orAsRun(routine, 'user', { listed, call });
      } catch (error) {
        if (!wasReset()) flights.noteRefused(routine);
        throw error;
      }
      if (wasReset()) return;
      flights.noteAccepted(routine, readCount);
      await lists.reread(routine.agentId);
    },
    async runWebhook(routine: RoutineRef): Promise<void> {
      const wasReset = resets.watch();
      const listed = await readRoutine(routine);
      if (wasReset()) return;
      const call = source.runAutomationWebhook(argsOf(routine));
      await orAsRun(routine, 'webhook', { listed, call }).finally(() =>
        noteAutomationsChanged(routine.agentId),
      );
    },
    /** Runs it anew from the entry that tells of a run. Each entry does so once, so a lost answer may be asked for again. */
    async rerunFromCard(routine: RoutineRef, entryId: string): Promise<RerunResult> {
      const call = source.rerunAutomationFromCard({ ...argsOf(routine), entryId });
      return (await call.finally(() => noteAutomationsChanged(routine.agentId))).result;
    },
    connect: lists.connect,
    noteReconnect(): void {
      lists.noteReconnect();
      presence.noteReconnect();
    },
    reset(): void {
      resets.invalidate();
      newestRead.clear();
      flights.reset();
      presence.reset();
      opened.set(null);
      lists.reset();
    },
    dispose(): void {
      resets.invalidate();
      presence.reset();
      lists.dispose();
    },
  };
}
