import { brandedCappedText } from '../../../../foundation/log/telemetryValues.ts';
import { isKnownPluginId } from '../../../../foundation/model/connectors/connectorSlugs.ts';
import { isNonEmptyText } from '../../../../foundation/validate/bounded.ts';
import { report } from '../reportShape.ts';
import { member, optional, textOfAtMost, whole } from '../rules.ts';

const CONNECTOR_ENTRY_POINTS = [
  'chat_card',
  'marketplace',
  'plugin_detail',
  'yours_tab',
  'settings',
  'deep_link',
  'other',
] as const;

const isCustomConnector = member(['custom_http', 'custom_stdio']);

export const customConnectorReport = report(
  {
    stage: member(['started', 'saved', 'connected', 'failed', 'cancelled']),
    entrypoint: member(CONNECTOR_ENTRY_POINTS),
    connector: optional((value): value is string => isCustomConnector(value) || isKnownPluginId(value)),
  },
  { where: ({ stage, connector }) => connector !== undefined || stage === 'started' },
);

export const MARKETPLACE_SEARCH_QUERY_MAX_CHARS = 200;
const MOST_PLUGIN_IDS = 25;

const shortId = textOfAtMost(128);

export const marketplaceSearchReport = report(
  {
    searchId: shortId,
    query: (value): value is string =>
      isNonEmptyText(value) && value === brandedCappedText(value, MARKETPLACE_SEARCH_QUERY_MAX_CHARS),
    resultCount: whole,
    pluginIds: (value): value is readonly string[] =>
      Array.isArray(value) && value.length <= MOST_PLUGIN_IDS && value.every(shortId),
    agentId: optional(shortId),
  },
  { where: ({ resultCount, pluginIds }) => resultCount >= pluginIds.length },
);

interface MarketplaceSearch {
  searchId: string;
  query: string;
  pluginIds: readonly string[];
  agentId?: string;
  requestId?: string;
  conversationId?: string;
}

/** The record that reports a search. Null for one without words. */
export function marketplaceSearchRecordOf(
  { searchId, query, pluginIds, ...ids }: MarketplaceSearch,
  { keepsEmptyQuery = false } = {},
) {
  const words = query.trim();
  if (!words && !keepsEmptyQuery) return null;
  return {
    searchId,
    query: brandedCappedText(words, MARKETPLACE_SEARCH_QUERY_MAX_CHARS) ?? '',
    resultCount: pluginIds.length,
    pluginIds: pluginIds.slice(0, MOST_PLUGIN_IDS),
    ...(shortId(ids.agentId) && { agentId: ids.agentId }),
    ...(shortId(ids.requestId) && { requestId: ids.requestId }),
    ...(shortId(ids.conversationId) && { conversationId: ids.conversationId }),
  };
}
