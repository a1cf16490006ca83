import { connector, errorClass, type EventTable, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const RENDER_TTFR_EVENT = 'tamb.render_ttfr';
export const RENDER_STREAM_EVENT = 'tamb.render_stream';
export const RENDER_TRACE_SUMMARY_EVENT = 'tamb.render_trace.summary';
export const CODE_HIGHLIGHT_EVENT = 'tamb.code_highlight';
export const CHIP_FIRST_CONTENT_EVENT = 'tamb.chip.first_content';
export const CONNECT_APPS_READY_EVENT = 'tamb.connect_apps.ready';
export const CONNECTOR_CARD_RENDERED_EVENT = 'tamb.connector_card.rendered';
export const CLOUD_AGENT_INFO_READ_EVENT = 'tamb.cloud_agent.info_read';
export const UNCLAIMED_CARD_KEY_EVENT = 'tamb.unclaimed_card_key';
export const PANE_BOUNDARY_EVENT = 'tamb.pane_boundary';
export const MEDIA_VIDEO_ERROR_EVENT = 'tamb.media.video_error';

const turn = { is_fork: flag, trace_id: id, span_id: id, client_nonce: id, conversation_id: id };

export const renderingEvents = {
  [RENDER_TTFR_EVENT]: { render_ttfr_ms: number, outcome: token, chunk_type: token, ...turn },
  [RENDER_STREAM_EVENT]: {
    outcome: token,
    chunk_count: number,
    stream_gap_max_ms: number,
    stream_stalled_ms: number,
    stall_count: number,
    stream_ms: number,
    ...turn,
  },
  [RENDER_TRACE_SUMMARY_EVENT]: {
    root_kind: token,
    closed_by: token,
    span_count: number,
    folded: number,
    dropped: number,
    render_ms: number,
    trace_ms: number,
    top_component: token,
  },
  [CODE_HIGHLIGHT_EVENT]: {
    surface: token,
    tokenizer: token,
    language: token,
    char_bucket: token,
    line_bucket: token,
    first_color_ms: number,
    longest_task_ms: number,
    sample_one_in: number,
  },
  [CHIP_FIRST_CONTENT_EVENT]: {
    surface: token,
    host_class: token,
    held_at_open: token,
    outcome: token,
    wait_ms: number,
    url_bytes: number,
  },
  [CONNECT_APPS_READY_EVENT]: {
    surface: token,
    held_at_open: token,
    outcome: token,
    rows_shown: flag,
    rows_ms: number,
    servers_ms: number,
  },
  [CONNECTOR_CARD_RENDERED_EVENT]: {
    connector,
    header_action: token,
    handoff_row: flag,
    label_input: flag,
    account_footer: flag,
    suggestions: flag,
    account_rows: token,
  },
  [CLOUD_AGENT_INFO_READ_EVENT]: { outcome: token, duration_ms: number, seeded: flag },
  [UNCLAIMED_CARD_KEY_EVENT]: { entry_kind: token, occurrence: number },
  [PANE_BOUNDARY_EVENT]: { pane: token, error_class: errorClass, occurrence: number },
  [MEDIA_VIDEO_ERROR_EVENT]: {
    surface: token,
    media_error_code: token,
    mime: token,
    source_scheme: token,
    occurrence: number,
  },
} as const satisfies EventTable;
