import { errorClass, errorTags, type EventTable, id, number, token } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const SEND_EVENT = 'tamb.send';
export const SEND_ACK_EVENT = 'tamb.send_ack';
export const SEND_QUEUED_FLUSH_EVENT = 'tamb.send.queued_flush';
export const TURN_CLIENT_START_EVENT = 'tamb.turn.client_start';
export const TURN_CLIENT_OUTCOME_EVENT = 'tamb.turn.client_outcome';
export const REACTION_ACK_EVENT = 'tamb.reaction.ack';

const trace = { trace_id: id, span_id: id, conversation_id: id };

export const sendingEvents = {
  [SEND_EVENT]: {
    duration_ms: number,
    commit_ms: number,
    attachment_count: number,
    is_fork: flag,
    ...trace,
  },
  [SEND_ACK_EVENT]: {
    ack_ms: number,
    outcome: token,
    client_online_at_timeout: flag,
    attachment_count: number,
    is_fork: flag,
    client_nonce: id,
    commit_ms: number,
    ...trace,
  },
  [SEND_QUEUED_FLUSH_EVENT]: {
    queued_ms: number,
    queue_depth: number,
    outcome: token,
    ...errorTags,
  },
  [TURN_CLIENT_START_EVENT]: {
    client_nonce: id,
    is_fork: flag,
    attachment_count: number,
    has_message_text: flag,
    ...trace,
  },
  [TURN_CLIENT_OUTCOME_EVENT]: {
    outcome: token,
    error_type: token,
    error_code: errorClass,
    registry_code: errorClass,
    error_domain: errorClass,
    error_retryable: flag,
    site_block_family: errorClass,
    site_block_confidence: token,
    user_action: token,
    settle_basis: token,
    reconnected: flag,
    duration_ms: number,
    is_fork: flag,
    client_nonce: id,
    ...trace,
  },
  // Leaves out the emoji, since no form of value can hold it.
  [REACTION_ACK_EVENT]: { ack_ms: number, outcome: token, conversation_id: id },
} as const satisfies EventTable;
