import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { logicalNonceOf } from '../../client/transcript/nonces.ts';
import type { RichTexts } from '../../../foundation/messages/texts.ts';
import { formatTranscriptTimestamp, hasPause } from './timestamps.ts';
import type { TranscriptRow } from './transcriptRow.ts';

export type PlainRow = Extract<TranscriptRow, { kind: 'entry' | 'timestamp' }>;

/** What the conversation shows of its entries, with the time wherever the talk went on after a pause. */
export function foldAllEntries(entries: readonly TranscriptEntry[], texts: RichTexts): readonly PlainRow[] {
  const rows: PlainRow[] = [];
  let previousMs: number | null = null;
  for (const entry of entries) {
    if (isHidden(entry)) continue;
    const { timestampMs } = entry;
    if (timestampMs !== undefined) {
      if (hasPause(previousMs, timestampMs)) {
        const label = formatTranscriptTimestamp(texts, timestampMs);
        rows.push({ kind: 'timestamp', id: `${entry.id}:timestamp`, label, timestampMs });
      }
      previousMs = timestampMs;
    }
    rows.push({ kind: 'entry', entry });
  }
  return rows;
}

/** How the Bot went about it, and a message that has only just begun. */
const isHidden = (entry: TranscriptEntry) =>
  entry.kind === 'tool-call' ||
  entry.kind === 'event' ||
  (entry.kind === 'send-message' && entry.message.type === 'text' && entry.message.content === '');

export const isOwnEntry = (entry: TranscriptEntry): boolean =>
  entry.kind === 'user-attachment' || (entry.kind === 'message' && entry.role === 'user');

/** The same for a message of the user's before and after it has arrived, so that its row stays. */
export const rowKeyOf = (entry: TranscriptEntry): string =>
  entry.kind === 'message' && entry.role === 'user' && entry.clientNonce
    ? `send:${logicalNonceOf(entry.clientNonce)}`
    : entry.id;
