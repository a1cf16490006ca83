import { readTranscriptEntry, type TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { UnreadAnchor } from '../../../contracts/coordinator/tailPage.ts';
import { entryKeyOf } from '../entries/entryKey.ts';
import { parseUnreadAnchor } from '../entries/unreadAnchor.ts';

export interface TranscriptTail {
  entries: readonly TranscriptEntry[];
  /** Epoch and sequence that the copy had reached. */
  epochHint: string | null;
  acceptedSequenceHint: number | null;
  cloudAgentPeerIds?: readonly string[];
  precedingTimestampMs?: number;
  unreadAnchor?: UnreadAnchor;
}

/** The end of a conversation as it is kept between runs. */
export interface TranscriptTailRecord extends TranscriptTail {
  persistedAt: number;
  /** Absent for the default session. */
  sessionId?: string;
}

const MOST_ENTRIES = 200;
const MOST_CHARACTERS = 768 * 1024;

/** The newest entries that fit. */
export function trimTail(tail: TranscriptTail): TranscriptTail {
  let characters = 0;
  const lastLeftOut = tail.entries.findLastIndex((entry, index) => {
    characters += JSON.stringify(entry).length;
    return tail.entries.length - index > MOST_ENTRIES || characters > MOST_CHARACTERS;
  });
  if (lastLeftOut < 0) return tail;
  const { precedingTimestampMs: _, entries, ...rest } = tail;
  const precedingTimestampMs = entries
    .slice(0, lastLeftOut + 1)
    .findLast(({ timestampMs }) => timestampMs !== undefined)?.timestampMs;
  return {
    ...rest,
    entries: entries.slice(lastLeftOut + 1),
    ...(precedingTimestampMs !== undefined && { precedingTimestampMs }),
  };
}

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/** One bad entry spoils the record: the rest would look like a conversation with nothing missing. */
export function parseTailRecord(value: unknown): TranscriptTailRecord | null {
  if (!isUnknownRecord(value)) return null;
  const { persistedAt, epochHint, acceptedSequenceHint, sessionId, cloudAgentPeerIds } = value;
  if (!isFiniteNumber(persistedAt) || !(epochHint === null || typeof epochHint === 'string')) return null;
  if (!(acceptedSequenceHint === null || isFiniteNumber(acceptedSequenceHint))) return null;
  if (!(sessionId === undefined || typeof sessionId === 'string')) return null;
  if (!(cloudAgentPeerIds === undefined || isStringArray(cloudAgentPeerIds))) return null;
  if (!Array.isArray(value.entries)) return null;
  const entries = value.entries.flatMap((entry) => readTranscriptEntry(entry) ?? []);
  if (entries.length < value.entries.length) return null;
  if (new Set(entries.map(entryKeyOf)).size < entries.length) return null;
  const { precedingTimestampMs } = value;
  const unreadAnchor = parseUnreadAnchor(value.unreadAnchor);
  return {
    persistedAt,
    epochHint,
    acceptedSequenceHint,
    entries,
    ...(sessionId !== undefined && { sessionId }),
    ...(cloudAgentPeerIds && { cloudAgentPeerIds }),
    ...(isFiniteNumber(precedingTimestampMs) && { precedingTimestampMs }),
    ...(unreadAnchor && { unreadAnchor }),
  };
}
