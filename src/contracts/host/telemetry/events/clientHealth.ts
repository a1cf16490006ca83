import { errorClass, errorTags, type EventTable, failureCode, number, token } from '../eventFields.ts';

export const CLIENT_RESOURCE_EVENT = 'tamb.client_resource';
export const POLICY_STOPPED_EVENT = 'tamb.policy.stopped';
export const RENDERER_BOUNDARY_CAUGHT_EVENT = 'tamb.renderer.boundary_caught';
export const RENDERER_HEAP_EVENT = 'tamb.renderer.heap';
export const CLIENT_PERSISTENCE_EVENT = 'tamb.client_persistence';
export const CLIENT_RESTORE_EVENT = 'tamb.client.restore';

export const clientHealthEvents = {
  [CLIENT_RESOURCE_EVENT]: {
    domain: errorClass,
    operation: errorClass,
    state: token,
    failure_code: failureCode,
    boundary: errorClass,
    retry_owner: errorClass,
    transport_kind: errorClass,
    failed_ms: number,
    tool: token,
  },
  [POLICY_STOPPED_EVENT]: { policy_name: token, reason: token, error_class: errorClass },
  [RENDERER_BOUNDARY_CAUGHT_EVENT]: { boundary: token, error_class: errorClass, occurrence: number },
  [RENDERER_HEAP_EVENT]: {
    used_bytes: number,
    limit_bytes: number,
    loaded_agents: number,
    loaded_transcript_entries: number,
    idle_minutes_last15m: number,
  },
  [CLIENT_PERSISTENCE_EVENT]: { op: token, outcome: token, slice: token, bytes: number, ...errorTags },
  [CLIENT_RESTORE_EVENT]: {
    outcome: token,
    error_class: errorClass,
    generation: number,
    elapsed_ms: number,
    ...errorTags,
    stage: token,
  },
} as const satisfies EventTable;
