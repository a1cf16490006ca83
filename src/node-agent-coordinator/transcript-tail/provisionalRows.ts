import type {
  OrvoBotTranscriptEntry as EntryRow,
  OrvoBotTranscriptEntryDelete as Deletion,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import {
  type AgentState,
  applyDeletion,
  applyEntry,
  type Change,
  type ProvisionalMark,
} from './agentState.ts';

/** A change of one row as the backend tells it. */
export type RowOperation =
  { kind: 'entry'; row: EntryRow; replay: boolean } | { kind: 'deletion'; row: Deletion };

export const applyOperation = (
  state: AgentState,
  operation: RowOperation,
  body: Uint8Array | undefined,
): Change[] =>
  operation.kind === 'entry'
    ? applyEntry(state, operation.row, body, operation)
    : applyDeletion(state, operation.row);

/** Sets right what was shown before the backend's word on it came. */
export function reconcile(
  state: AgentState,
  operation: RowOperation,
  body: Uint8Array | undefined,
  mark: ProvisionalMark,
): Change[] {
  const { seq, updatedSeq } = operation.row;
  if (operation.kind === 'entry') {
    const isConfirmed = updatedSeq === mark.updatedSeq && body && Buffer.compare(body, mark.body) === 0;
    if (isConfirmed) return [];
    operation = { ...operation, replay: true };
  }
  const held = state.rows.get(seq);
  const isNewer = operation.kind === 'entry' && updatedSeq > mark.updatedSeq;
  // Below every number, so that whatever is applied now counts.
  if (held && !isNewer) held.updatedSeq = -1n;
  return applyOperation(state, operation, body);
}
