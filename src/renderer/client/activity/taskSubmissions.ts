import type { TurnFailureRecord } from '../../../contracts/coordinator/turnFailureRecord.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { PromptContent } from '../rich-text/promptDocument.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { SendMembers } from '../send/sendModule.ts';
import type { TasksByAgent } from './knownThreads.ts';

/** A request from the tasks view whose thread doesn't exist yet. The Bot may also just answer it in its chat. */
export interface TaskSubmission extends PromptContent {
  agentId: string;
  nonce: string;
  /** The Bot's threads when it was sent. Null until they have been read. */
  knownTaskIds: readonly string[] | null;
  priorSettlementNonce: string | null;
  /** `undelivered` needn't be the end: the attempts go on. */
  outcome: 'answered' | 'unfinished' | 'undelivered' | null;
}

type TurnFacts = Pick<AgentRow, 'isRunning' | 'lastTurnSettlement' | 'workingTaskSessionIds'>;

export interface TaskSubmissionsDeps extends Pick<SendMembers, 'onSendResolved' | 'onSendUndelivered'> {
  roster: { snapshots: Pick<CellView<unknown>, 'subscribe'>; agentNow(id: string): TurnFacts | undefined };
  tasksByAgent: CellView<TasksByAgent>;
}

const MOST_NOTES = 20;

/** Notes are newest first. */
function settled(notes: readonly TaskSubmission[], at: number, agent: TurnFacts | undefined): TaskSubmission {
  const note = notes[at]!;
  const turn = agent?.lastTurnSettlement;
  if (!turn) return note;
  const outcome = turn.outcome === 'completed' ? 'answered' : 'unfinished';
  if (turn.clientNonce === note.nonce) return { ...note, outcome };
  // Only the Bot's last turn is known, so the turn of this note may have gone by unseen.
  const wasEarlier =
    turn.clientNonce === note.priorSettlementNonce ||
    notes.slice(at).some(({ nonce }) => nonce === turn.clientNonce);
  return note.outcome !== null || wasEarlier || agent.isRunning ? note : { ...note, outcome };
}

/** Each new thread of a Bot takes the place of one note: the oldest that is still worked on, or else the newest. */
function withoutArrived(notes: readonly TaskSubmission[], agentId: string, taskIds: readonly string[]) {
  let left = notes;
  for (const taskId of taskIds) {
    const waiting = left.filter(
      (note) => note.agentId === agentId && note.knownTaskIds?.includes(taskId) === false,
    );
    const taken = waiting.findLast(({ outcome }) => outcome === null) ?? waiting[0];
    left = left.filter((note) => note !== taken);
  }
  return left.map((note) =>
    note.agentId === agentId
      ? { ...note, knownTaskIds: [...new Set([...(note.knownTaskIds ?? []), ...taskIds])] }
      : note,
  );
}

export function createTaskSubmissions(deps: TaskSubmissionsDeps) {
  const { roster, tasksByAgent, onSendResolved, onSendUndelivered } = deps;
  const notes = createCell<readonly TaskSubmission[]>([], { name: 'task-submissions' });
  const taskIdsOf = (agentId: string) =>
    tasksByAgent
      .get()
      .get(agentId)
      ?.map(({ id }) => id) ?? null;
  const without = (gone: string) => notes.get().filter(({ nonce }) => nonce !== gone);
  const mark = (nonce: string, outcome: TaskSubmission['outcome']) =>
    notes.update((all) => all.map((note) => (note.nonce === nonce ? { ...note, outcome } : note)));
  const outcomeOf = (nonce: string) => notes.get().find((note) => note.nonce === nonce)?.outcome;

  const stops = [
    onSendResolved(({ nonce, outcome }) => {
      if (outcome === 'failed') mark(nonce, 'unfinished');
      if (outcome === 'accepted' && outcomeOf(nonce) === 'undelivered') mark(nonce, null);
      if (outcome === 'deleted') notes.set(without(nonce));
    }),
    onSendUndelivered((nonce) => mark(nonce, 'undelivered')),
    roster.snapshots.subscribe(() =>
      notes.update((all) => all.map(({ agentId }, at) => settled(all, at, roster.agentNow(agentId)))),
    ),
    tasksByAgent.subscribe(() => {
      for (const agentId of new Set(notes.get().map((note) => note.agentId))) {
        const taskIds = taskIdsOf(agentId);
        if (taskIds) notes.set(withoutArrived(notes.get(), agentId, taskIds));
      }
    }),
  ];

  return {
    snapshots: notes as CellView<readonly TaskSubmission[]>,
    note(sent: PromptContent & Pick<TaskSubmission, 'agentId' | 'nonce'>): void {
      const note: TaskSubmission = {
        ...sent,
        knownTaskIds: taskIdsOf(sent.agentId),
        priorSettlementNonce: roster.agentNow(sent.agentId)?.lastTurnSettlement?.clientNonce ?? null,
        outcome: null,
      };
      notes.set([note, ...without(sent.nonce)].slice(0, MOST_NOTES));
    },
    /** A failure doesn't name its prompt. Turns go in order, so it is the oldest that has no outcome. */
    noteTurnFailure({ agentId }: Pick<TurnFailureRecord, 'agentId'>): void {
      // While threads are at work, the failed turn is mostly one of theirs.
      if (roster.agentNow(agentId)?.workingTaskSessionIds?.length) return;
      const failed = notes.get().findLast((note) => note.agentId === agentId && note.outcome === null);
      if (failed) mark(failed.nonce, 'unfinished');
    },
    drop: (nonce: string) => notes.set(without(nonce)),
    reset: () => notes.set([]),
    dispose() {
      for (const stop of stops) stop();
    },
  };
}
