import { withReadCards } from '../../../card-formats/entryCards.ts';
import { upgradeSecretRequestTarget } from '../../../card-formats/secretRequestTarget.ts';
import { readTranscriptEntry, type TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { parseMessageAddress } from '../../../foundation/model/links/referenceLinks.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { OrderedStamp } from '../../../contracts/coordinator/gatewayWire.ts';
import type { TranscriptDelta } from './foldDelta.ts';
import { type ConversationId, threadOfKey } from './transcriptKey.ts';
import { LIVE_RANGE, type LiveRange } from './window.ts';

type Payload = Readonly<Record<string, unknown>>;

export interface SnapshotEvent {
  kind: 'snapshot';
  id: ConversationId;
  stamp: OrderedStamp | null;
  entries: readonly TranscriptEntry[];
  liveRange: LiveRange | null;
  cloudAgentPeerIds: readonly string[] | undefined;
}

export interface DeltaEvent {
  kind: 'delta';
  id: ConversationId;
  stamp: OrderedStamp;
  delta: TranscriptDelta;
  isReplay: boolean;
}

/** `unstamped` has no place in the order, so it only says that something has changed. */
export type PlacedEvent = SnapshotEvent | DeltaEvent | { kind: 'unstamped'; agentId: string | null };

/** Null for an event that belongs to no conversation, or that can't be used. */
export function placeEvent(event: Payload): PlacedEvent | null {
  if (event.ordered === undefined) {
    if (event.type !== 'snapshot') return { kind: 'unstamped', agentId: parseAgentId(event.agentId) };
    const agentId = parseAgentId(event.activeAgentId);
    return agentId === null ? null : snapshotOf(event, { agentId, sessionId: parentOfSession('') }, null);
  }
  const stamp = stampOf(event.ordered);
  const id = stamp && threadOfKey(stamp.replicaKey);
  if (!stamp || !id) return null;
  if (event.type === 'snapshot') return snapshotOf(event, id, stamp);
  return { kind: 'delta', id, stamp, delta: deltaOf(event), isReplay: event.replay === true };
}

function snapshotOf(event: Payload, id: ConversationId, stamp: OrderedStamp | null): SnapshotEvent | null {
  const { entries, cloudAgentPeerIds, coverage = { kind: LIVE_RANGE } } = event;
  if (!Array.isArray(entries) || !isUnknownRecord(coverage) || coverage.kind !== LIVE_RANGE) return null;
  const fromSequence = typeof coverage.fromSequence === 'number' ? coverage.fromSequence : 1;
  return {
    kind: 'snapshot',
    id,
    stamp,
    entries: entriesFrom(entries),
    liveRange: stamp && { fromSequence, throughSequence: stamp.sequence },
    cloudAgentPeerIds: isStringArray(cloudAgentPeerIds) ? cloudAgentPeerIds : undefined,
  };
}

function deltaOf({ type, entry, id, seq }: Payload): TranscriptDelta {
  if (type === 'cleared') return { type };
  if (type === 'removed' && typeof id === 'string')
    return { type, id, ...(typeof seq === 'number' && { seq }) };
  const read = readEntry(entry);
  return read && (type === 'appended' || type === 'updated') ? { type, entry: read } : { type: 'malformed' };
}

/** Leaves out only what isn't an entry, which would break every view of the conversation. */
export const entriesFrom = (values: readonly unknown[]): TranscriptEntry[] =>
  values.flatMap((value) => readEntry(value) ?? []);

/** The coordinator passes a box's entries on unread. */
function readEntry(value: unknown): TranscriptEntry | null {
  const entry = readTranscriptEntry(value);
  return entry && withReadCards(upgradeSecretRequestTarget(withNamedThread(entry)));
}

/** An entry may say only in its id that it belongs to a thread. */
function withNamedThread(entry: TranscriptEntry): TranscriptEntry {
  const taskId = entry.taskId ?? parseMessageAddress(entry.id).taskId;
  return taskId === null || taskId === entry.taskId ? entry : { ...entry, taskId };
}

export function stampOf(value: unknown): OrderedStamp | null {
  if (!isUnknownRecord(value)) return null;
  const { replicaKey, epoch, sequence } = value;
  if (typeof replicaKey !== 'string' || typeof epoch !== 'string' || typeof sequence !== 'number')
    return null;
  return Number.isSafeInteger(sequence) ? { replicaKey, epoch, sequence } : null;
}
