import type { OrvoBotTranscriptEntry as EntryRow } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { type AgentState, applyEntry, type Change } from './agentState.ts';

export interface CaughtUp {
  changes: Change[];
  highWater: bigint;
  /** False when a change in between is missing, so that only the stream can go on. */
  isUnbroken: boolean;
}

/** Shows the newest rows at once, one change after the other, as long as none is missing. */
export function catchUpWithRows(state: AgentState, listed: readonly EntryRow[], reached: bigint): CaughtUp {
  const { streamAckUpdatedSeq, windowFloorSeq, rows } = state;
  let highWater = reached > streamAckUpdatedSeq ? reached : streamAckUpdatedSeq;
  const changes: Change[] = [];
  const isExpected = ({ seq, updatedSeq }: EntryRow) =>
    updatedSeq > highWater || seq < windowFloorSeq || rows.get(seq)?.updatedSeq === updatedSeq;
  if (!listed.every(isExpected)) return { changes, highWater, isUnbroken: false };

  const news = listed
    .filter((row) => row.updatedSeq > highWater)
    .toSorted((one, other) => Number(one.updatedSeq - other.updatedSeq));
  for (const row of news) {
    const { seq, updatedSeq, body } = row;
    const hasPlace = Boolean(rows.get(seq)?.id) || seq > state.maxLiveSeq;
    if (updatedSeq !== highWater + 1n || !body || !hasPlace) return { changes, highWater, isUnbroken: false };
    const shown = applyEntry(state, row, body, { replay: false });
    if (shown.length > 0) state.provisional.set(seq, { updatedSeq, body });
    changes.push(...shown);
    highWater = updatedSeq;
  }
  return { changes, highWater, isUnbroken: true };
}
