import type { McpCatalog, PluginListing } from '../../../contracts/host/connectors.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { Plugin } from '../../../proto/duzaziru/v1/plugins_pb.js';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { PluginsService } from '../registry/effectivePlugins.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { toPluginListing } from './pluginListing.ts';

const CATALOG_TIMEOUT_MS = 30_000;
const MOST_PAGES = 100;

const clientOf = (deps: BotClientDeps) => botClient(PluginsService, deps, CATALOG_TIMEOUT_MS);

/** All pages as one, however many plugins the backend gives at once. */
async function listPlugins(
  deps: BotClientDeps,
  wanted: { marketplaceId?: bigint; includeTeamAdminBlocked?: boolean },
  signal?: AbortSignal,
) {
  const { service, callOptions } = clientOf(deps);
  const request = { ...wanted, excludeCloudAgentPlugins: true };
  const readPage = (pageToken?: string) =>
    service().listMarketplacePlugins({ ...request, pageToken }, { ...callOptions, signal });
  let page = await readPage();
  const { plugins, supersededPluginPopularityRanks: supersededRanks, teamAdminBlockedShown } = page;
  for (let read = 1; page.hasMore && page.nextPageToken && read < MOST_PAGES; read++) {
    page = await readPage(page.nextPageToken);
    plugins.push(...page.plugins);
    Object.assign(supersededRanks, page.supersededPluginPopularityRanks);
  }
  return { plugins, supersededRanks, teamAdminBlockedShown };
}

/** What the user's teams offer their own members. Where one can't be read, the others still show. */
async function listPrivateMarketplacePlugins(
  deps: BotClientDeps,
  signal: AbortSignal,
  activeTeamId: number,
): Promise<{
  plugins: Plugin[];
  memberPublishMarketplaces: NonNullable<McpCatalog['memberPublishMarketplaces']>;
  incomplete: boolean;
}> {
  const { service, callOptions } = clientOf(deps);
  let incomplete = false;
  const unlessFailed = async <T>(call: Promise<T>, otherwise: T): Promise<T> =>
    call.catch((error: unknown) => {
      if (!signal.aborted) reportMcpFailure('marketplace-fetch', error);
      incomplete = true;
      return otherwise;
    });

  const marketplaces = await unlessFailed(
    service()
      .listMarketplaces({}, { ...callOptions, signal })
      .then((reply) =>
        reply.marketplaces.flatMap((one) => (one.teamId ? [{ ...one, teamId: one.teamId }] : [])),
      ),
    [],
  );
  // If two teams offer the same plugin, the chosen one goes first.
  const ordered = [...marketplaces].sort(
    (one, other) => Number(other.teamId === activeTeamId) - Number(one.teamId === activeTeamId),
  );
  const listed = await Promise.all(
    ordered.map(({ id: marketplaceId }) =>
      unlessFailed(
        listPlugins(deps, { marketplaceId }, signal).then(({ plugins }) => plugins),
        [],
      ),
    ),
  );
  const byId = new Map<bigint, Plugin>();
  for (const plugin of listed.flat()) if (!byId.has(plugin.id)) byId.set(plugin.id, plugin);
  return {
    plugins: [...byId.values()],
    memberPublishMarketplaces: marketplaces
      .filter(({ allowUserPublish }) => allowUserPublish)
      .map(({ id, displayName, name, teamId }) => ({
        id: String(id),
        displayName: displayName || name,
        teamId,
      })),
    incomplete,
  };
}

/** The most popular first, then by name. */
const byPopularity = (one: PluginListing, other: PluginListing): number => {
  const rankOf = ({ popularityRank = Number.MAX_SAFE_INTEGER }: PluginListing) => popularityRank;
  return rankOf(one) - rankOf(other) || one.displayName.localeCompare(other.displayName);
};

/** The public marketplace and the teams' own, as one. */
export async function listMarketplaceCatalog(
  deps: BotClientDeps,
  { includeTeamAdminBlocked }: { includeTeamAdminBlocked: boolean },
): Promise<McpCatalog> {
  const aborted = new AbortController();
  const ofTeams = deps.access
    .getTeamId()
    .then((teamId) => (teamId ? listPrivateMarketplacePlugins(deps, aborted.signal, teamId) : null));
  const ofPublic = listPlugins(deps, { ...(includeTeamAdminBlocked && { includeTeamAdminBlocked }) });
  const [listed, ownMarketplaces] = await Promise.all([ofPublic, ofTeams]).catch((error: unknown) => {
    aborted.abort();
    throw error;
  });
  const supersededRanks = Object.keys(listed.supersededRanks).length > 0 ? listed.supersededRanks : undefined;

  const byId = new Map<string, PluginListing>();
  const isUsable = ({ id, name }: Plugin) => id !== 0n && name !== '';
  for (const plugin of listed.plugins.filter(isUsable))
    byId.set(String(plugin.id), toPluginListing(plugin, { isPublicListed: true, supersededRanks }));
  for (const plugin of ownMarketplaces?.plugins.filter(isUsable) ?? [])
    byId.set(String(plugin.id), toPluginListing(plugin, { isFromPrivateMarketplace: true, supersededRanks }));
  const publishable = ownMarketplaces?.memberPublishMarketplaces ?? [];
  return {
    plugins: [...byId.values()].sort(byPopularity),
    includesPrivateMarketplaces: ownMarketplaces !== null,
    ...withoutAbsent({
      privateMarketplacesIncomplete: ownMarketplaces?.incomplete || undefined,
      memberPublishMarketplaces: publishable.length > 0 ? publishable : undefined,
      supersededPluginPopularityRanks: supersededRanks,
      teamAdminBlockedShown: (includeTeamAdminBlocked && listed.teamAdminBlockedShown) || undefined,
    }),
  };
}
