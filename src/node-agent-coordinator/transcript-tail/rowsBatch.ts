import { errorMessage } from '../../foundation/errors/errorText.ts';
import type {
  OrvoBotTranscriptEntry as EntryRow,
  OrvoBotTranscriptEntryDelete as Deletion,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { type AgentState, highest } from './agentState.ts';
import { isCancellation } from './backendFailures.ts';
import { acceptGeneration } from './generations.ts';
import { applyOperation, reconcile, type RowOperation } from './provisionalRows.ts';
import { rehydrate } from './rehydrate.ts';
import { isOpen, type TailWork } from './tailWork.ts';

export interface RowsBatch {
  agentId: string;
  sessionId: string;
  generation: number;
  entries: readonly EntryRow[];
  deletes: readonly Deletion[];
  /** True for changes since a cursor, false for live ones. */
  replay: boolean;
}

export interface RowsBatches {
  /** Has to run in the queue of the state that it concerns. */
  apply(batch: RowsBatch, signal: AbortSignal): Promise<void>;
  /** Ends each task on a state: what is still missing is asked for now, or again later. */
  settle(state: AgentState, signal: AbortSignal): Promise<void>;
}

/** After about a quarter of a minute, the user notices the gap, so it is reported. The row is still asked for. */
const ATTEMPTS_OF_A_LOST_ROW = 5;
/** When the backend can't read any texts, hundreds are missing at once, and would crowd out other reports. */
const MOST_REPORTED_AT_ONCE = 10;

export function createRowsBatches(work: TailWork, lifetime: AbortSignal): RowsBatches {
  const { states, queue, log, timing } = work;

  const apply: RowsBatches['apply'] = async (batch, signal) => {
    if (signal.aborted || !work.serves(batch.agentId)) return;
    const state = states.lookUp(batch.agentId, batch.sessionId);
    if (!acceptGeneration(states, state, batch.generation)) return;
    // The next listing will hold the batch's changes, too.
    if (state.needsRehydrate && !(await rehydrate(work, state, signal))) return armRetry(state);

    const operations = operationsOf(state, batch);
    const bodies = await work.resolveBodies(state, rowsToResolve(state, operations), signal);
    if (!isOpen(work, state, signal)) return;

    for (const operation of operations) {
      const { seq } = operation.row;
      const mark = state.provisional.get(seq);
      state.provisional.delete(seq);
      const isReplayed = operation.kind === 'entry' ? operation.replay : batch.replay;
      const body = bodies.get(seq);
      const changes =
        mark && isReplayed ? reconcile(state, operation, body, mark) : applyOperation(state, operation, body);
      states.tell(state, changes);
    }
    acknowledge(state, highest([...batch.entries, ...batch.deletes].map((row) => row.updatedSeq)));
    state.isKnown = true;
    await settle(state, signal);
  };

  const settle: RowsBatches['settle'] = async (state, signal) => {
    if (state.needsRehydrate && isOpen(work, state, signal)) await rehydrate(work, state, signal);
    if (state.pendingBodies.size > 0 || state.needsRehydrate) return armRetry(state);
    state.bodyRetry.timer?.dispose();
    state.bodyRetry = { attempts: 0, missed: new Map(), timer: null };
  };

  const armRetry = (state: AgentState) => {
    const retry = state.bodyRetry;
    if (retry.timer || lifetime.aborted || !states.isCurrent(state)) return;
    const wait = timing.bodyRetry.schedule(++retry.attempts, lifetime);
    const lost = [...state.pendingBodies.values()].filter(({ row: { seq } }) => {
      const missed = (retry.missed.get(seq) ?? 0) + 1;
      retry.missed.set(seq, missed);
      return missed === ATTEMPTS_OF_A_LOST_ROW;
    });
    for (const { row } of lost.slice(0, MOST_REPORTED_AT_ONCE))
      work.noteRowLost({
        agentId: state.agentId,
        generation: state.generation,
        seq: Number(row.seq),
        bodySource: row.blobHash ? 'blob' : 'listing',
        attempts: ATTEMPTS_OF_A_LOST_ROW,
      });
    retry.timer = wait;
    wait.elapsed.then(
      () => {
        retry.timer = null;
        return queue.run(state.replicaKey, () => retryBodies(state));
      },
      () => {},
    );
  };

  const retryBodies = async (state: AgentState) => {
    const isDue = () =>
      isOpen(work, state, lifetime) && (state.pendingBodies.size > 0 || state.needsRehydrate);
    if (!isDue()) return;
    const { agentId, sessionId, generation } = state;
    const nothingNew = { agentId, sessionId, generation, entries: [], deletes: [], replay: false };
    try {
      await apply(nothingNew, lifetime);
    } catch (error) {
      if (!isOpen(work, state, lifetime) || isCancellation(error)) return;
      log(`server transcript body retry for ${agentId} failed: ${errorMessage(error)}`);
      armRetry(state);
    }
  };

  return { apply, settle };
}

/** Rows that still wait for a body are tried again with whatever comes. */
function operationsOf(state: AgentState, { entries, deletes, replay }: RowsBatch): RowOperation[] {
  const arriving = new Set(entries.map((row) => row.seq));
  const waiting = state.pendingBodies.values().filter(({ row }) => !arriving.has(row.seq));
  const operations: RowOperation[] = [
    ...entries
      .filter((row) => !isForgotten(state, row))
      .map((row) => ({ kind: 'entry', row, replay }) as const),
    ...waiting.map((pending) => ({ kind: 'entry', ...pending }) as const),
    ...deletes.map((row) => ({ kind: 'deletion', row }) as const),
  ];
  // In the order of the transcript, so that new entries come one below the other.
  return operations.sort(
    ({ row: one }, { row: other }) =>
      Number(one.seq - other.seq) || Number(one.updatedSeq - other.updatedSeq),
  );
}

/** Old history that was told once, and isn't kept here any more. */
const isForgotten = (state: AgentState, { seq, updatedSeq }: EntryRow): boolean =>
  seq < state.windowFloorSeq &&
  updatedSeq <= state.streamAckUpdatedSeq &&
  !state.rows.has(seq) &&
  !state.pendingBodies.has(seq);

/** Picks the rows that bring something new, or may contradict what is shown. */
const rowsToResolve = (state: AgentState, operations: readonly RowOperation[]): EntryRow[] =>
  operations.flatMap((operation) => {
    if (operation.kind === 'deletion') return [];
    const { row, replay } = operation;
    const held = state.rows.get(row.seq);
    const isNews = !held || held.updatedSeq < row.updatedSeq || (replay && state.provisional.has(row.seq));
    return isNews ? [row] : [];
  });

/** A stream that doesn't follow the transcript may have missed changes between those that it brings. */
function acknowledge(state: AgentState, updatedSeq: bigint): void {
  const { stream, isKnown, streamAckUpdatedSeq } = state;
  if (stream.kind === 'replaying') stream.through = highest([stream.through, updatedSeq]);
  else if (stream.kind === 'live' || !isKnown)
    state.streamAckUpdatedSeq = highest([streamAckUpdatedSeq, updatedSeq]);
}
