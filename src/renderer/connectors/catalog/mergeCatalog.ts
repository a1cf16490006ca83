import type { McpCatalog, McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { NATIVE_PLUGIN_IDS } from '../../../foundation/model/connectors/nativePlugins.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import { text } from './messages.ts';
import { nativeConnectorDescriptor } from './nativeConnectors.ts';

type Ranks = Readonly<Record<string, number>>;

/** Local rows replace the marketplace plugins that do the same, and take over their popularity. */
function mergeMarketplaceWithLocal({
  marketplace,
  local,
  supersededRanks = {},
}: {
  marketplace: readonly CatalogEntry[];
  local: readonly CatalogEntry[];
  /** The ranks of plugins that the host has left out already. */
  supersededRanks?: Ranks | undefined;
}): CatalogEntry[] {
  const superseded = new Set(local.flatMap((row) => row.supersedesMarketplacePluginNames ?? []));
  const ranks = new Map(Object.entries(supersededRanks));
  const noteRank = (name: string, rank: number | undefined) => {
    if (rank !== undefined) ranks.set(name, Math.min(rank, ranks.get(name) ?? Infinity));
  };
  const kept = marketplace.filter((entry) => {
    for (const [name, rank] of Object.entries(entry.listingSupersededPopularityRanks ?? {}))
      noteRank(name, rank);
    if (entry.pluginName === undefined || !superseded.has(entry.pluginName)) return true;
    noteRank(entry.pluginName, entry.popularityRank);
    return false;
  });
  const withRank = (row: CatalogEntry): CatalogEntry => {
    const popularityRank = Math.min(
      ...(row.supersedesMarketplacePluginNames ?? []).map((name) => ranks.get(name) ?? Infinity),
    );
    return Number.isFinite(popularityRank) ? { ...row, popularityRank } : row;
  };
  return [...kept, ...local.map(withRank)];
}

const webHosts = new Map([
  ['github', 'github.com'],
  ['gitlab', 'gitlab.com'],
  ['bitbucket', 'bitbucket.org'],
  ['azure-devops', 'dev.azure.com'],
]);

/** A row for each service that keeps the user's code, reached through their account here. */
function sourceControlCatalogRows(say: Texts['say'], servers: readonly McpServerSummary[]): CatalogEntry[] {
  const rows = new Map<string, CatalogEntry>();
  for (const { mivrenScmProvider: provider, credentialIsMivrenAccount, name, ...server } of servers) {
    const identifier = server.rowServerIdentifier ?? server.serverIdentifier;
    if (!provider || rows.has(identifier)) continue;
    const host = webHosts.get(provider);
    rows.set(identifier, {
      id: `source-control:${identifier}`,
      name,
      displayName: name,
      description: say(text.sourceControl),
      category: say(text.developerTools),
      categoryKey: 'INFRASTRUCTURE',
      categoryKeys: ['INFRASTRUCTURE'],
      ...(host && { websiteUrl: `https://${host}` }),
      ...(credentialIsMivrenAccount && { iconId: 'mivren' }),
      publisher: { name: 'mivren', displayName: 'Mivren' },
      connectors: [],
      skills: [],
      builtinServerIdentifier: identifier,
      ...(provider === 'github' && { supersedesMarketplacePluginNames: ['github'] }),
    });
  }
  return [...rows.values()];
}

/** All that can be connected: the marketplace, what comes with the app, and the user's code. */
export const catalogOf = (
  say: Texts['say'],
  { plugins, supersededPluginPopularityRanks }: McpCatalog,
  servers: readonly McpServerSummary[],
  options?: { onePasswordBrokered: boolean },
): CatalogEntry[] =>
  mergeMarketplaceWithLocal({
    marketplace: plugins,
    local: [
      ...NATIVE_PLUGIN_IDS.map((native) => nativeConnectorDescriptor(say, native, options)),
      ...sourceControlCatalogRows(say, servers),
    ],
    supersededRanks: supersededPluginPopularityRanks,
  });
