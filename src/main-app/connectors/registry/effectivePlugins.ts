import type { EffectivePlugin } from '../../../contracts/host/connectors.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { McpServedBy } from '../../../proto/duzaziru/v1/connectors_pb.js';
import {
  type EffectiveUserPlugin,
  EffectiveUserPlugin_InstallMode as InstallMode,
  PluginsMethods,
} from '../../../proto/duzaziru/v1/plugins_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';

export const PluginsService = serviceOf('duzaziru.v1.DashboardService', PluginsMethods);

const MODES = new Map<InstallMode, string>([
  [InstallMode.USER, 'user'],
  [InstallMode.TEAM_REQUIRED, 'team-required'],
]);

/** The plugins that the user has. The replica is quicker, but may lag behind the last write. */
export async function readEffectiveUserPlugins(
  deps: BotClientDeps,
  { useReplica = true }: { useReplica?: boolean } = {},
): Promise<EffectivePlugin[]> {
  const { service, callOptions } = botClient(PluginsService, deps);
  const request = { excludeConfiguredVariables: true, useReplica };
  const { plugins } = await service().getEffectiveUserPlugins(request, callOptions);
  return plugins.flatMap((entry) => effectivePluginOf(entry) ?? []);
}

function effectivePluginOf(entry: EffectiveUserPlugin): EffectivePlugin | null {
  const { plugin, servedBy, installMode, isTeamRequired } = entry;
  if (!plugin || plugin.id === 0n || servedBy === McpServedBy.ORVO) return null;
  const teamId = plugin.marketplace?.teamId ?? 0;
  const userId = plugin.publisher?.ownerUserId ?? 0;
  const servers = plugin.mcpServers.map(({ name }) => name);
  const { configuredVariableKeys: keys } = entry;
  return {
    pluginId: String(plugin.id),
    name: plugin.name,
    displayName: plugin.displayName || plugin.name,
    installMode: MODES.get(installMode) ?? (isTeamRequired ? 'team-required' : 'unknown'),
    isEnabled: entry.isEnabled,
    ...withoutAbsent({
      hasTeamConfiguredVariables: entry.hasTeamConfiguredVariables || undefined,
      configuredVariableKeys: keys.length > 0 ? keys : undefined,
      mcpServerNames: servers.length > 0 ? servers : undefined,
      unpublishableFromTeamId: entry.viewerCanUnpublish && teamId > 0 ? teamId : undefined,
      teamPublisher: userId > 0 && teamId > 0 ? { userId, teamId } : undefined,
    }),
  };
}
