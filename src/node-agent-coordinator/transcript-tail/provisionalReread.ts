import { create } from '@bufbuild/protobuf';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { OrvoBotTranscriptEntryDeleteSchema } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { AgentState, ProvisionalMark } from './agentState.ts';
import { reconcile, type RowOperation } from './provisionalRows.ts';
import type { RowsBatches } from './rowsBatch.ts';
import { isOpen, type TailWork } from './tailWork.ts';

const LISTED_ROWS = 60;
const ATTEMPTS = 2;

/** Looks after rows that were shown early and that no stream has confirmed. */
export async function rereadProvisionalRows(
  deps: { work: TailWork; batches: RowsBatches },
  state: AgentState,
  signal: AbortSignal,
): Promise<void> {
  const { work, batches } = deps;
  const { backend, states, queue, log } = work;
  const { agentId, sessionId, generation } = state;
  const marks = new Map(state.provisional);
  const openMarks = () =>
    marks
      .entries()
      .filter(([seq, mark]) => state.provisional.get(seq) === mark)
      .toArray();
  const isDue = () =>
    isOpen(work, state, signal) && state.generation === generation && openMarks().length > 0;

  const reread = async () => {
    const listing = await backend.list({ agentId, sessionId, generation, limit: LISTED_ROWS }, signal);
    const listed = new Map(listing.entries.map((row) => [row.seq, row]));
    const marked = listing.entries.filter((row) => marks.has(row.seq));
    const bodies = await work.resolveBodies(state, marked, signal);
    const lowest = listing.entries.at(-1)?.seq;

    const operationFor = (seq: bigint, { updatedSeq }: ProvisionalMark): RowOperation | null => {
      const row = listed.get(seq);
      if (row) return bodies.has(seq) ? { kind: 'entry', row, replay: true } : null;
      const isDeleted = lowest !== undefined && seq >= lowest;
      return isDeleted
        ? { kind: 'deletion', row: create(OrvoBotTranscriptEntryDeleteSchema, { seq, updatedSeq }) }
        : null;
    };
    await queue.run(state.replicaKey, async () => {
      if (!isDue() || listing.generation !== generation) return;
      for (const [seq, mark] of openMarks()) {
        const operation = operationFor(seq, mark);
        if (!operation) continue;
        state.provisional.delete(seq);
        states.tell(state, reconcile(state, operation, bodies.get(seq), mark));
      }
      await batches.settle(state, signal);
    });
  };

  for (let attempt = 1; attempt <= ATTEMPTS && isDue(); attempt++)
    try {
      return await reread();
    } catch (error) {
      if (signal.aborted) return;
      log(`server transcript provisional re-read ${attempt} of ${ATTEMPTS} failed: ${errorMessage(error)}`);
    }
  if (!isDue()) return;
  for (const [seq] of openMarks()) state.provisional.delete(seq);
  log(`server transcript dropped provisional marks for ${agentId}`);
}
