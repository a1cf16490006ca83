import { withReadCards } from '../../card-formats/entryCards.ts';
import { upgradeSecretRequestTarget } from '../../card-formats/secretRequestTarget.ts';
import type { Handle } from '../../foundation/clock.ts';
import { harmlessValue } from '../../foundation/validate/harmlessValue.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type {
  OrvoBotTranscriptEntry as EntryRow,
  OrvoBotTranscriptEntryDelete as Deletion,
} from '../../proto/duzaziru/v1/transcripts_pb.js';

/** An entry as the pages show it. */
export interface Entry {
  id: string;
  seq: number;
  kind: string;
  [field: string]: unknown;
}

/** What the pages hear of a transcript, still without its place in the order. */
export type Change =
  | { type: 'appended' | 'updated'; entry: Entry; replay?: true }
  | { type: 'removed'; id: string; seq: number }
  | { type: 'cleared' };

export interface RowRecord {
  updatedSeq: bigint;
  /** Id of the entry that is shown there, if one is. */
  id: string | null;
}

/** A row that was shown before the stream brought it. */
export interface ProvisionalMark {
  updatedSeq: bigint;
  body: Uint8Array;
}

/** What is known of one transcript: of one session of a Bot. */
export interface AgentState {
  readonly agentId: string;
  readonly sessionId: string;
  readonly replicaKey: string;
  /** False until a listing or a frame has told of the transcript. */
  isKnown: boolean;
  /** Counts the clearings; 0 also while it isn't known. */
  generation: number;
  /** Every change up to here has arrived; the next stream goes on from it. */
  streamAckUpdatedSeq: bigint;
  /** A replay may come in any order, so how far it reached counts only once it is over. */
  stream: { kind: 'absent' } | { kind: 'replaying'; through: bigint } | { kind: 'live' };
  rows: Map<bigint, RowRecord>;
  /** The number of changes told, and the epoch in which they are counted. */
  counter: number;
  epochBump: number;
  windowFloorSeq: bigint;
  maxLiveSeq: bigint;
  /** It can't be kept up to date row by row any more. */
  needsRehydrate: boolean;
  isListedUpdatedSeqLocked: boolean;
  backgroundJoinedAt: number | null;
  isForegroundOpened: boolean;
  lastTouchedAt: number;
  pendingBodies: Map<bigint, { row: EntryRow; replay: boolean }>;
  provisional: Map<bigint, ProvisionalMark>;
  /** `missed`: how often each text, by the number of its row, was found missing. */
  bodyRetry: { attempts: number; missed: Map<bigint, number>; timer: Handle | null };
}

export const highest = (numbers: Iterable<bigint>): bigint => {
  let found = 0n;
  for (const number of numbers) if (number > found) found = number;
  return found;
};

/** Null for a row that shows nothing, and for one that isn't understood. */
export function entryOfRow(
  { seq, entryId }: Pick<EntryRow, 'seq' | 'entryId'>,
  body: Uint8Array,
): Entry | null {
  if (seq > BigInt(Number.MAX_SAFE_INTEGER)) return null;
  try {
    const entry = harmlessValue(JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(body)));
    if (!isUnknownRecord(entry) || typeof entry.kind !== 'string') return null;
    const id = entryId || entry.id;
    if (typeof id !== 'string' || id === '') return null;
    return withReadCards(upgradeSecretRequestTarget({ ...entry, id, kind: entry.kind, seq: Number(seq) }));
  } catch {
    return null;
  }
}

/** Applies an entry. Without a body, the row waits for one. */
export function applyEntry(
  state: AgentState,
  row: EntryRow,
  body: Uint8Array | undefined,
  { replay }: { replay: boolean },
): Change[] {
  const { seq, updatedSeq } = row;
  const held = state.rows.get(seq);
  if (held && held.updatedSeq >= updatedSeq) {
    settlePendingBody(state, seq, held.updatedSeq);
    return [];
  }
  if (!body) {
    state.pendingBodies.set(seq, { row, replay });
    return [];
  }
  settlePendingBody(state, seq, updatedSeq);
  const entry = entryOfRow(row, body);
  state.rows.set(seq, { updatedSeq, id: entry?.id ?? held?.id ?? null });
  if (!entry) return [];

  const isSame = held?.id === entry.id;
  const isBelowFloor = !held && seq < state.windowFloorSeq;
  if (!isSame && !isBelowFloor && !held?.id && seq < state.maxLiveSeq) {
    // The pages can only add at the end.
    state.needsRehydrate = true;
    return [];
  }
  if (seq > state.maxLiveSeq) state.maxLiveSeq = seq;
  return [
    ...(held?.id && !isSame ? [removal(held.id, seq)] : []),
    { type: isSame || isBelowFloor ? 'updated' : 'appended', entry, ...(replay && { replay }) },
  ];
}

export function applyDeletion(state: AgentState, { seq, updatedSeq, entryId }: Deletion): Change[] {
  settlePendingBody(state, seq, updatedSeq);
  const held = state.rows.get(seq);
  if (held && held.updatedSeq >= updatedSeq) return [];
  state.rows.set(seq, { updatedSeq, id: null });
  const id = entryId || held?.id;
  return id ? [removal(id, seq)] : [];
}

/**
 * Takes in a listing, oldest rows first. What the pages can't know yet is only remembered. News on a transcript
 * that they do know is told, since not every page has asked for this listing.
 */
export function applyListing(
  state: AgentState,
  rows: readonly EntryRow[],
  bodies: ReadonlyMap<bigint, Uint8Array>,
): Change[] {
  const changes: Change[] = [];
  const isOld = ({ updatedSeq }: EntryRow) => !state.isKnown || updatedSeq <= state.streamAckUpdatedSeq;
  const replay = state.stream.kind !== 'live';
  for (const row of rows) {
    const body = bodies.get(row.seq);
    if (isOld(row)) seedRow(state, row, body);
    else changes.push(...applyEntry(state, row, body, { replay }));
  }
  if (!state.isKnown) state.streamAckUpdatedSeq = highest(rows.map((row) => row.updatedSeq));
  const floor = rows[0]?.seq;
  if (floor !== undefined && (state.windowFloorSeq === 0n || floor < state.windowFloorSeq))
    state.windowFloorSeq = floor;
  state.isKnown = true;
  return changes;
}

function seedRow(state: AgentState, row: EntryRow, body: Uint8Array | undefined): void {
  const { seq, updatedSeq } = row;
  const held = state.rows.get(seq);
  if (held && held.updatedSeq >= updatedSeq) return;
  if (!body) return void state.pendingBodies.set(seq, { row, replay: true });
  settlePendingBody(state, seq, updatedSeq);
  const id = entryOfRow(row, body)?.id || held?.id || null;
  state.rows.set(seq, { updatedSeq, id });
  if (id !== null && seq > state.maxLiveSeq) state.maxLiveSeq = seq;
}

function settlePendingBody(state: AgentState, seq: bigint, through: bigint): void {
  const pending = state.pendingBodies.get(seq);
  if (pending && pending.row.updatedSeq <= through) state.pendingBodies.delete(seq);
}

const removal = (id: string, seq: bigint): Change => ({ type: 'removed', id, seq: Number(seq) });
