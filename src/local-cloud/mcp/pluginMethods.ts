import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  EffectiveUserPlugin_InstallMode as InstallMode,
  Plugin_AccountUnavailableReason as UnavailableReason,
  type PluginSchema,
  PluginsMethods,
} from '../../proto/duzaziru/v1/plugins_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireIn } from '../bot-contents/contentAccess.ts';
import type { CloudParts } from '../parts.ts';
import { publishedPluginsOf } from '../templates/skillPublishing.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';
import { effectivePluginsOf, installedPluginsOf, isOfUsersTeam } from './accountServers.ts';
import { catalogue, type CataloguePlugin, furtherPlugins, logoOf } from './catalogue.ts';

const PUBLIC_MARKETPLACE = { id: 1n, name: 'public', displayName: 'Marketplace', isDefault: true };

const marketplaceOf = (team: { id: number; name?: string }) => ({
  id: BigInt(100 + team.id),
  name: `team-${team.id}`,
  displayName: team.name ?? 'Team',
  teamId: team.id,
  allowUserPublish: true,
});

/** Everything that the user could have: the catalogue, and the skills that they have published themselves. */
const offeredTo = (account: CloudAccount, further?: number): CataloguePlugin[] => [
  ...catalogue.filter((plugin) => isOfUsersTeam(account, plugin)),
  ...furtherPlugins(further),
  ...publishedPluginsOf(account),
];

export function pluginMethods(parts: CloudParts) {
  const wireOf = (account: CloudAccount, plugin: CataloguePlugin): MessageInitShape<typeof PluginSchema> => {
    const { id, name, displayName, description, category, categoryKey, popularityRank, variables } = plugin;
    const team = plugin.team && teamsOf(account).all.find((one) => one.id === plugin.team?.id);
    const logoUrl = logoOf(plugin);
    const { userId } = account.identity;
    return {
      id: BigInt(id),
      name,
      displayName,
      description,
      tags: [category],
      curatedCategoryKeys: [categoryKey],
      isPublished: true,
      marketplace: plugin.team ? marketplaceOf(team ?? plugin.team) : PUBLIC_MARKETPLACE,
      publisher: plugin.isOwn
        ? { id: BigInt(userId), name: 'You', ownerUserId: userId }
        : { id: 1n, name: 'Harbour' },
      mcpServers: plugin.servers?.map((server) => ({ name: server.name })) ?? [],
      skills: plugin.skills?.map((skill) => ({ ...skill })) ?? [],
      ...(popularityRank !== undefined && { popularityRank }),
      ...(variables && { variables }),
      ...(logoUrl && { logoUrl }),
      ...(plugin.blocked && { teamAdminInstallBlockReason: plugin.blocked }),
      ...(plugin.isUnavailable && { accountUnavailableReason: UnavailableReason.UNSPECIFIED }),
    };
  };
  const requireInstallable = (account: CloudAccount, pluginId: bigint) => {
    const plugin = requireIn(offeredTo(account), ({ id }) => BigInt(id) === pluginId);
    if (plugin.blocked) throw new Refused('forbidden', `Your team blocks ${plugin.displayName}.`);
    return plugin;
  };

  return backendMethods('DashboardService', PluginsMethods, {
    getPlugin({ pluginId }, context) {
      const account = callerOf(context);
      const plugin = requireIn(offeredTo(account), ({ id }) => BigInt(id) === pluginId);
      return { plugin: wireOf(account, plugin) };
    },
    listMarketplaces: (_, context) => ({
      marketplaces: [PUBLIC_MARKETPLACE, ...teamsOf(callerOf(context)).all.map(marketplaceOf)],
    }),
    listMarketplacePlugins({ marketplaceId, includeTeamAdminBlocked, pageToken = '0' }, context) {
      const account = callerOf(context);
      const isIn = ({ team }: CataloguePlugin) =>
        marketplaceId === undefined ? !team : team !== undefined && marketplaceOf(team).id === marketplaceId;
      const plugins = offeredTo(account, parts.habits.mcp?.furtherPlugins).filter(
        (plugin) => isIn(plugin) && (includeTeamAdminBlocked || !plugin.blocked),
      );
      // Splits the list into two pages, however long it is.
      const end = Number(pageToken) + Math.ceil(plugins.length / 2);
      return {
        plugins: plugins.slice(Number(pageToken), end).map((plugin) => wireOf(account, plugin)),
        teamAdminBlockedShown: includeTeamAdminBlocked ?? false,
        ...(end < plugins.length && { hasMore: true, nextPageToken: String(end) }),
      };
    },
    getEffectiveUserPlugins(_, context) {
      const account = callerOf(context);
      const installed = installedPluginsOf(account, parts).all;
      return {
        plugins: [...effectivePluginsOf(account, parts), ...publishedPluginsOf(account)].map((plugin) => {
          const variables = installed.find(({ pluginId }) => pluginId === plugin.id)?.variables ?? {};
          const isTeamRequired = plugin.team?.isRequired ?? false;
          return {
            plugin: wireOf(account, plugin),
            installMode: isTeamRequired ? InstallMode.TEAM_REQUIRED : InstallMode.USER,
            isTeamRequired,
            isEnabled: true,
            configuredVariableKeys: Object.keys(variables),
            viewerCanUnpublish: plugin.isOwn ?? false,
          };
        }),
      };
    },
    installUserPlugin({ pluginId, variables = {} }, context) {
      const account = callerOf(context);
      const { id } = requireInstallable(account, pluginId);
      const kept = installedPluginsOf(account, parts);
      kept.all = [...kept.all.filter((one) => one.pluginId !== id), { pluginId: id, variables }];
      return {};
    },
    updateUserPluginInstall({ pluginId, variables = {}, mergeWithStored }, context) {
      const installed = installedPluginsOf(callerOf(context), parts).all;
      const one = requireIn(installed, (known) => BigInt(known.pluginId) === pluginId);
      one.variables = { ...(mergeWithStored && one.variables), ...variables };
      return {};
    },
    uninstallUserPlugin({ pluginId }, context) {
      const kept = installedPluginsOf(callerOf(context), parts);
      kept.all = kept.all.filter((one) => BigInt(one.pluginId) !== pluginId);
      return {};
    },
  });
}
