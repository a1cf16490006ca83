import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

export const entryKeyOf = ({ id, seq }: Pick<TranscriptEntry, 'id' | 'seq'>): string =>
  seq === undefined ? id : `${id}@${seq}`;

/** Selects the entry's view in the card catalog. */
export function transcriptCardKeyOf(entry: TranscriptEntry): string | null {
  switch (entry.kind) {
    case 'send-message':
      return `send-message:${entry.message.type}`;
    case 'event':
      return `event:${entry.event.type}`;
    case 'message':
    case 'user-attachment':
    case 'mcp-app':
    case 'notice':
    case 'feedback':
    case 'labeler-question':
    case 'voice-call':
      return `${entry.kind}:${entry.kind}`;
    default:
      return null;
  }
}
