import {
  brandedCappedText,
  TELEMETRY_VOCABULARY,
  type TelemetryText,
} from '../../../../foundation/log/telemetryValues.ts';
import { connector, type EventTable, id, number, token } from '../eventFields.ts';
import { MARKETPLACE_SEARCH_QUERY_MAX_CHARS } from '../reports/connectors.ts';

export const CONNECTOR_AUTH_CLICKED_EVENT = 'tamb.connector.auth_clicked';
export const CONNECTOR_CARD_SHOWN_EVENT = 'tamb.connector.card_shown';
export const CONNECTOR_CARD_CLICKED_EVENT = 'tamb.connector.card_clicked';
export const CUSTOM_CONNECTOR_EVENT = 'tamb.custom_connector';
/** The plugins that a team's admin blocks in the marketplace. */
export const BLOCKED_PLUGINS_EVENT = 'tamb.connector.blocked_plugins';
export const MARKETPLACE_SEARCH_EVENT = 'tamb.marketplace.search';
export const CLOUD_AGENT_ARTIFACT_EVENT = 'tamb.cloud_agent.artifact';

const server = { server_name: connector, server_id: id, entry_point: token };
const card = { ...server, card_id: id, card_source: token, card_origin: token, agent_id: id };

/** The only text in all telemetry that a person wrote. */
const searchQuery = (value: unknown): value is TelemetryText =>
  value === brandedCappedText(value, MARKETPLACE_SEARCH_QUERY_MAX_CHARS);

export const connectorEvents = {
  [CONNECTOR_AUTH_CLICKED_EVENT]: server,
  [CONNECTOR_CARD_SHOWN_EVENT]: card,
  [CONNECTOR_CARD_CLICKED_EVENT]: card,
  [BLOCKED_PLUGINS_EVENT]: { stage: token, plugin_count: number },
  [CUSTOM_CONNECTOR_EVENT]: { stage: token, entrypoint: token, connector },
  [MARKETPLACE_SEARCH_EVENT]: {
    search_id: id,
    agent_id: id,
    query: searchQuery,
    result_count: number,
    plugin_ids: TELEMETRY_VOCABULARY.idList,
  },
  [CLOUD_AGENT_ARTIFACT_EVENT]: { stage: token, agent_id: id, bc_id: id, kind: token },
} as const satisfies EventTable;
