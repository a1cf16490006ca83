import type { EntryOfKind, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import type { AgentCommSummary } from './agentComms.ts';
import type { AutomationOutcome } from './automationChanges.ts';
import type { ContentRun } from './textRuns.ts';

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
      run: ContentRun;
    })
  | (RowFields & { kind: 'attachment-group'; id: string; entries: readonly TranscriptEntry[] })
  | (RowFields & {
      kind: 'agent-comm-group';
      id: string;
      entries: readonly EntryOfKind<'message'>[];
      summary: AgentCommSummary;
    })
  | (RowFields & {
      kind: 'routine-event-group';
      id: string;
      entries: readonly EntryOfKind<'event'>[];
      outcomes: readonly AutomationOutcome[];
    })
  | (RowFields & {
      kind: 'cloud-agent-group';
      id: string;
      entries: readonly TranscriptEntry[];
      isElevatedCard?: true;
    })
  | { kind: 'timestamp'; id: string; label: string; timestampMs: number }
  | { kind: 'unread-divider'; id: string };

export type RowOfKind<Kind extends TranscriptRow['kind']> = Extract<TranscriptRow, { kind: Kind }>;
export type EntryRow = RowOfKind<'entry'>;

/** Also the row element's `data-row-key`. */
export const rowKeyOf = (row: TranscriptRow): string =>
  row.kind === 'entry' ? entryKeyOf(row.entry) : row.id;

export function entriesOfRow(row: TranscriptRow): readonly TranscriptEntry[] {
  if ('entry' in row) return [row.entry];
  return 'entries' in row ? row.entries : [];
}

/** The requests or drafts that share the row of the first of them. */
export const stackOfRow = (row: TranscriptRow): readonly TranscriptEntry[] | undefined =>
  row.kind === 'entry' ? (row.autoReviewStack ?? row.draftStack) : undefined;

/** The entry that stands for the row among its neighbours. */
export const mainEntryOf = (row: TranscriptRow | undefined): TranscriptEntry | undefined =>
  row && entriesOfRow(row)[0];

/** For spreading into a row that takes this one's place. */
export const breakOf = ({ precedingBreakEntry }: RowFields): RowFields =>
  precedingBreakEntry ? { precedingBreakEntry } : {};
