import { connector, errorClass, errorTags, type EventTable, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const ATTACHMENT_EDGE_FAILED_EVENT = 'tamb.attachment.edge_failed';
export const ATTACHMENT_COMMIT_EVENT = 'tamb.attachment.commit';
export const ATTACHMENT_READ_EVENT = 'tamb.attachment.read';
export const IMAGE_EDGE_FAILED_EVENT = 'tamb.image.edge_failed';
export const MCP_DESKTOP_EDGE_FAILED_EVENT = 'tamb.mcp.desktop_edge_failed';
export const MCP_LISTING_EVENT = 'tamb.mcp.listing';
export const CONNECTOR_AUTH_EVENT = 'tamb.connector_auth';
export const BOX_SECRETS_PUSH_EVENT = 'tamb.box_secrets.push';

const edgeFailure = { leg: token, error_class: errorClass };

export const hostEdgeEvents = {
  [ATTACHMENT_EDGE_FAILED_EVENT]: edgeFailure,
  [ATTACHMENT_COMMIT_EVENT]: {
    route: token,
    outcome: token,
    size_bytes: number,
    size_bucket: token,
    send_wait_ms: number,
    upload_path: token,
    part_count: number,
    read_ms: number,
    begin_ms: number,
    put_ms: number,
    complete_ms: number,
    put_bytes_per_sec: number,
    conversation_id: id,
  },
  [ATTACHMENT_READ_EVENT]: {
    media_kind: token,
    rendition: token,
    via: token,
    outcome: token,
    duration_ms: number,
    store_ms: number,
    box_ms: number,
    box_wake_ms: number,
    server_ms: number,
    box_asleep: flag,
    size_bucket: token,
  },
  [IMAGE_EDGE_FAILED_EVENT]: edgeFailure,
  [MCP_DESKTOP_EDGE_FAILED_EVENT]: edgeFailure,
  [MCP_LISTING_EVENT]: {
    stage: token,
    caller: token,
    source: token,
    outcome: token,
    bounded_wait: flag,
    stale_served: flag,
    server_count: number,
    hosted_ms: number,
    duration_ms: number,
    error_class: errorClass,
  },
  [CONNECTOR_AUTH_EVENT]: {
    phase: token,
    connector,
    outcome: token,
    surface: token,
    server_id: id,
    reauth: flag,
    authorize_opened: flag,
    callback_hit: flag,
    entry_point: token,
    card_source: token,
    card_origin: token,
    card_id: id,
    agent_id: id,
    account_type: token,
    via: token,
    admin_approval_help: token,
    probe_error: token,
    ...errorTags,
  },
  [BOX_SECRETS_PUSH_EVENT]: {
    outcome: token,
    trigger: token,
    departing: flag,
    secret_count: number,
    applied: flag,
    error_class: errorClass,
  },
} as const satisfies EventTable;
