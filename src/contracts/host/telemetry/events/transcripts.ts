import { type EventTable, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const AGENT_LOAD_EVENT = 'tamb.agent_load';
export const TRANSCRIPT_PARITY_EVENT = 'tamb.transcript.parity';
export const TRANSCRIPT_TAIL_ROW_LOST_EVENT = 'tamb.transcript.tail_row_lost';
export const TRANSCRIPT_WINDOW_ROWS_HIDDEN_EVENT = 'tamb.transcript.window_rows_hidden';
export const TRANSCRIPT_FIRST_LAYOUT_EVENT = 'tamb.transcript.first_layout';
export const TRANSCRIPT_PAINT_ROWS_CHANGED_EVENT = 'tamb.transcript.paint_rows_changed';
export const TRANSCRIPT_HISTORY_DEPTH_EVENT = 'tamb.transcript.history_depth';
export const REPLICA_RESYNC_EVENT = 'tamb.replica.resync';
export const RESYNC_COMPLETED_EVENT = 'tamb.resync.completed';
export const SEND_JOURNAL_RESTORE_EVENT = 'tamb.send_journal.restore';

const resync = {
  replica: token,
  outcome: token,
  attempts: number,
  duration_ms: number,
  buffer_overflowed: flag,
  epoch_changed: flag,
};

export const transcriptEvents = {
  [AGENT_LOAD_EVENT]: {
    duration_ms: number,
    open_rpc_ms: number,
    queue_ms: number,
    render_ms: number,
    cold: flag,
    stale: flag,
    session: token,
    box_state: token,
    outcome: token,
  },
  [TRANSCRIPT_PARITY_EVENT]: {
    agent_id: id,
    gateway_entries: number,
    store_entries: number,
    matched: number,
    mismatched: number,
    missing: number,
    extra: number,
    stale_tail: number,
    read_reason: token,
    painted: flag,
  },
  [TRANSCRIPT_TAIL_ROW_LOST_EVENT]: {
    agent_id: id,
    generation: number,
    seq: number,
    body_source: token,
    attempts: number,
  },
  [TRANSCRIPT_WINDOW_ROWS_HIDDEN_EVENT]: {
    agent_id: id,
    reason: token,
    harness: token,
    row_kind: token,
    hidden_rows: number,
    twin_ids: number,
  },
  [TRANSCRIPT_FIRST_LAYOUT_EVENT]: {
    reason: token,
    held_ms: number,
    unsettled_bodies: number,
    unsettled_placeholders: number,
    cloud_agent_cards: number,
  },
  [TRANSCRIPT_PAINT_ROWS_CHANGED_EVENT]: {
    surface: token,
    reason: token,
    removed_rows: number,
    inserted_rows: number,
    removed_kind: token,
    removed_kinds: number,
    inserted_kind: token,
    inserted_kinds: number,
    rows_before: number,
    rows_after: number,
    viewport: token,
    scroll_mode: token,
    occurrence: number,
  },
  [TRANSCRIPT_HISTORY_DEPTH_EVENT]: {
    agent_id: id,
    harness: token,
    scroll_pages: number,
    library_pages: number,
    reveal_pages: number,
    older_rows: number,
    failed_reads: number,
    reached_start: flag,
    oldest_age_minutes: number,
    visit_seconds: number,
  },
  [REPLICA_RESYNC_EVENT]: resync,
  [RESYNC_COMPLETED_EVENT]: resync,
  [SEND_JOURNAL_RESTORE_EVENT]: { outcome: token, phase: token, age_ms: number, record_count: number },
} as const satisfies EventTable;
