import { errorClass, errorTags, type EventTable, failureCode, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const BOX_RECREATE_VISIBLE_EVENT = 'tamb.box_recreate_visible';
export const BOX_REBUILD_STAGE_EVENT = 'tamb.box_rebuild_stage';
export const BOX_REBUILD_ESCALATION_EVENT = 'tamb.box_rebuild_escalation';
export const BOX_REBUILD_PENDING_STALL_EVENT = 'tamb.box_rebuild_pending_stall';
export const BOX_MIGRATION_WATCH_EVENT = 'tamb.box_migration_watch';
export const BOX_REACHABILITY_EVENT = 'tamb.box_reachability';
export const BOX_DNS_DIAGNOSTIC_EVENT = 'tamb.box_dns_diagnostic';
export const AGENTS_UNREACHABLE_EVENT = 'tamb.agents_unreachable';
export const ACCESS_BLOCKED_EVENT = 'tamb.access_blocked';
export const TRANSPORT_STREAM_DOWN_EVENT = 'tamb.transport.stream_down';
export const RECOVERY_ACTION_EVENT = 'tamb.recovery_action';
export const OPEN_COMPUTER_EVENT = 'tamb.open_computer';
export const VNC_SESSION_EVENT = 'tamb.vnc_session';
export const VNC_LIVENESS_EVENT = 'tamb.vnc_liveness';
export const VNC_ASSET_FAIL_EVENT = 'tamb.vnc_asset_fail';

export const boxEvents = {
  [BOX_RECREATE_VISIBLE_EVENT]: {
    phase: token,
    trigger: token,
    outcome: token,
    duration_ms: number,
    elapsed_ms: number,
    stage: token,
    migration_phase: token,
    operation_id: id,
    kind: token,
    surface: token,
    reconnect_id: id,
  },
  [BOX_REBUILD_STAGE_EVENT]: {
    kind: token,
    from_stage: token,
    to_stage: token,
    migration_phase: token,
    stage_elapsed_ms: number,
    operation_id: id,
  },
  [BOX_REBUILD_ESCALATION_EVENT]: { action: token, escalation: token, kind: token, elapsed_ms: number },
  [BOX_REBUILD_PENDING_STALL_EVENT]: {
    kind: token,
    has_ack: flag,
    stream_attached: flag,
    elapsed_ms: number,
  },
  [BOX_MIGRATION_WATCH_EVENT]: {
    phase: token,
    error_class: errorClass,
    reason: token,
    consecutive_failures: number,
  },
  [BOX_REACHABILITY_EVENT]: {
    outcome: token,
    method: errorClass,
    latency_ms: number,
    base_url_kind: token,
    http_status: number,
    cause: failureCode,
    cluster: token,
  },
  [BOX_DNS_DIAGNOSTIC_EVENT]: {
    cluster: token,
    trigger: token,
    diagnosis: token,
    system_exact: token,
    independent_exact: token,
    independent_wildcard: token,
    independent_general: token,
  },
  [AGENTS_UNREACHABLE_EVENT]: {
    phase: token,
    is_manual: flag,
    error_class: errorClass,
    ms_since_last_reached_ms: number,
  },
  [ACCESS_BLOCKED_EVENT]: { edge: token, cause: token, access_reason: token, ms_blocked: number },
  [TRANSPORT_STREAM_DOWN_EVENT]: {
    cause: failureCode,
    generation: number,
    stream_lifetime_ms: number,
    reconnect_id: id,
    window_focused: flag,
    window_visible: flag,
    ...errorTags,
    reason: token,
  },
  [RECOVERY_ACTION_EVENT]: { action: token, failure_class: token, consecutive_identical: number },
  [OPEN_COMPUTER_EVENT]: { trigger: token, had_vnc_url: flag, monitor_focused: flag },
  [VNC_SESSION_EVENT]: {
    surface: token,
    phase: token,
    vnc_host: token,
    display: token,
    duration_ms: number,
    since_open_ms: number,
    fail_code: errorClass,
    clean: flag,
    reused: flag,
    focus_owner: token,
    focus_landed: flag,
    token_seeded: flag,
    token_source: token,
  },
  [VNC_LIVENESS_EVENT]: {
    phase: token,
    stall_ms: number,
    keys: number,
    clicks: number,
    moves: number,
    in_bytes: number,
  },
  [VNC_ASSET_FAIL_EVENT]: { asset: token, error_class: errorClass },
} as const satisfies EventTable;
