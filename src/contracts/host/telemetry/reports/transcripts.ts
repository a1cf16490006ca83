import {
  HARNESSES,
  HIDDEN_ROW_REASONS,
  JOURNAL_PHASES,
  JOURNAL_RESTORE_OUTCOMES,
  RESYNC_OUTCOMES,
  TRANSCRIPT_READ_REASONS,
} from '../../reportValues.ts';
import { report, variants } from '../reportShape.ts';
import { agentId, atLeast0, flag, member } from '../rules.ts';

export const ENTRY_KINDS = [
  'message',
  'send-message',
  'event',
  'notice',
  'feedback',
  'voice-call',
  'user-attachment',
  'spend-initiation',
  'other',
] as const;

/** How the server's transcript of a Bot compares with the one on its box. */
const transcriptParityReport = report({
  agentId,
  readReason: member(TRANSCRIPT_READ_REASONS),
  painted: flag,
  gatewayEntries: atLeast0,
  storeEntries: atLeast0,
  matched: atLeast0,
  mismatched: atLeast0,
  missing: atLeast0,
  extra: atLeast0,
  staleTail: atLeast0,
});

export const reconciliationReport = variants('kind', {
  replica_resync: report({
    replica: member(['roster', 'transcript']),
    outcome: member(RESYNC_OUTCOMES),
    attempts: atLeast0,
    durationMs: atLeast0,
    bufferOverflowed: flag,
    epochChanged: flag,
  }),
  send_journal_restore: report({
    outcome: member(JOURNAL_RESTORE_OUTCOMES),
    phase: member(JOURNAL_PHASES),
    ageMs: atLeast0,
    recordCount: atLeast0,
  }),
  transcript_store_parity: transcriptParityReport,
  transcript_window_rows_hidden: report({
    agentId,
    reason: member(HIDDEN_ROW_REASONS),
    harness: member(HARNESSES),
    rowKind: member(ENTRY_KINDS),
    hiddenRows: atLeast0,
    twinIds: atLeast0,
  }),
});
