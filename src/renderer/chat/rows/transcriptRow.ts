import type { EntryOfKind, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

interface RowFields {
  /** A hidden entry before this row that breaks the run it would join. */
  precedingBreakEntry?: TranscriptEntry;
}

/** What the conversation shows: one row for each shown entry, or for a group of them. */
export type TranscriptRow =
  | (RowFields & {
      kind: 'entry';
      entry: TranscriptEntry;
      autoReviewStack?: readonly TranscriptEntry[];
      draftStack?: readonly TranscriptEntry[];
      oneLineState?: 'waiting' | 'prompt' | 'outcome';
      isElevatedCard?: true;
    })
  | (RowFields & { kind: 'widget-prompt'; id: string; entry: EntryOfKind<'send-message'> })
  | (RowFields & {
      kind: 'text-run';
      id: string;
      entry: EntryOfKind<'send-message'>;
      run: { kind: string; text: string; isLast: boolean };
    })
  | (RowFields & { kind: 'attachment-group'; id: string; entries: readonly TranscriptEntry[] })
  | (RowFields & {
      kind: 'agent-comm-group';
      id: string;
      entries: readonly EntryOfKind<'message'>[];
      summary: unknown;
    })
  | (RowFields & {
      kind: 'routine-event-group';
      id: string;
      entries: readonly EntryOfKind<'event'>[];
      outcomes: unknown;
    })
  | (RowFields & {
      kind: 'cloud-agent-group';
      id: string;
      entries: readonly TranscriptEntry[];
      isElevatedCard?: true;
    })
  | { kind: 'timestamp'; id: string; label: string; timestampMs: number }
  | { kind: 'unread-divider'; id: string };
