import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { OrderedStamp } from '../../../contracts/coordinator/gatewayWire.ts';

export type TranscriptDelta =
  | { type: 'appended' | 'updated'; entry: TranscriptEntry }
  | { type: 'removed'; id: string; seq?: number }
  | { type: 'cleared' };

export type TranscriptEvent =
  | {
      kind: 'snapshot';
      ordered: OrderedStamp;
      entries: readonly TranscriptEntry[];
      coverage: { kind: string };
    }
  | { kind: 'delta'; ordered: OrderedStamp; delta: TranscriptDelta };

export const LIVE_RANGE = 'transcript-live-range';

/** What can't be an entry would break every view of the conversation. */
export const entriesFrom = (values: unknown): TranscriptEntry[] =>
  Array.isArray(values) ? values.filter(isEntry) : [];

const isEntry = (value: unknown): value is TranscriptEntry =>
  isUnknownRecord(value) && typeof value.id === 'string' && value.id !== '' && typeof value.kind === 'string';

/** Null for an event without a place in the order: it only says that something has changed. */
export function parseTranscriptEvent(event: Readonly<Record<string, unknown>>): TranscriptEvent | null {
  const { type, coverage } = event;
  const ordered = stampOf(event.ordered);
  if (!ordered) return null;
  if (type === 'snapshot')
    return {
      kind: 'snapshot',
      ordered,
      entries: entriesFrom(event.entries),
      coverage:
        isUnknownRecord(coverage) && typeof coverage.kind === 'string'
          ? { kind: coverage.kind }
          : { kind: LIVE_RANGE },
    };
  const delta = deltaOf(event);
  return delta && { kind: 'delta', ordered, delta };
}

function deltaOf({ type, entry, id, seq }: Readonly<Record<string, unknown>>): TranscriptDelta | null {
  switch (type) {
    case 'appended':
    case 'updated':
      return isEntry(entry) ? { type, entry } : null;
    case 'removed':
      return typeof id === 'string' ? { type, id, ...(typeof seq === 'number' && { seq }) } : null;
    case 'cleared':
      return { type };
    default:
      return null;
  }
}

const stampOf = (value: unknown): OrderedStamp | null =>
  isUnknownRecord(value) &&
  typeof value.replicaKey === 'string' &&
  typeof value.epoch === 'string' &&
  typeof value.sequence === 'number'
    ? { replicaKey: value.replicaKey, epoch: value.epoch, sequence: value.sequence }
    : null;

/** An entry that comes again takes the place of the earlier one, so a repeated event changes nothing. */
export function foldDelta(
  entries: readonly TranscriptEntry[],
  delta: TranscriptDelta,
): readonly TranscriptEntry[] {
  switch (delta.type) {
    case 'appended':
    case 'updated': {
      const { entry } = delta;
      if (entries.some((held) => held.id === entry.id))
        return entries.map((held) => (held.id === entry.id ? { ...held, ...entry } : held));
      return delta.type === 'appended' ? [...entries, entry] : entries;
    }
    case 'removed':
      return entries.filter(
        ({ id, seq }) =>
          id !== delta.id || (delta.seq !== undefined && seq !== undefined && seq !== delta.seq),
      );
    case 'cleared':
      return [];
  }
}
