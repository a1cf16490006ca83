import { errorClass, type EventTable, id, number, token } from '../eventFields.ts';

export const TELEMETRY_DROPPED_EVENT = 'tamb.telemetry.dropped';
export const TELEMETRY_SHIP_TIMEOUT_EVENT = 'tamb.telemetry.ship_timeout';
export const TELEMETRY_SINK_EDGE_FAILED_EVENT = 'tamb.telemetry.sink_edge_failed';
const HOST_LOG_EVENT = 'tamb.host.log';
const DESKTOP_LOG_EVENT = 'tamb.desktop.log';
const BOX_LOG_EVENT = 'tamb.box.log';

export const telemetryEvents = {
  [TELEMETRY_DROPPED_EVENT]: { reason: token, unit: token, count: number, counter_id: id },
  [TELEMETRY_SHIP_TIMEOUT_EVENT]: { entries: number, timeout_ms: number },
  [TELEMETRY_SINK_EDGE_FAILED_EVENT]: { leg: token, error_class: errorClass },
  // Lines of a console can hold anything, so none of them leaves.
  [HOST_LOG_EVENT]: {},
  [DESKTOP_LOG_EVENT]: {},
  [BOX_LOG_EVENT]: {},
} as const satisfies EventTable;

/** Why entries were given up, and what is counted for each reason. */
export const TELEMETRY_DROP_UNIT_BY_REASON = {
  ship_failed: 'attempts',
  overflow_evicted: 'entries',
  replay_expired: 'entries',
  backend_dropped: 'entries',
  account_rotated: 'entries',
} as const;
