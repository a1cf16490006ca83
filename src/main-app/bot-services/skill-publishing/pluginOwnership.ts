import { type Client, Code } from '@connectrpc/connect';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { AccountMethods } from '../../../proto/duzaziru/v1/account_pb.js';
import { PluginsMethods } from '../../../proto/duzaziru/v1/plugins_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';

export const PluginService = serviceOf('duzaziru.v1.DashboardService', PluginsMethods, AccountMethods);

export interface PluginCalls {
  service(): Client<typeof PluginService>;
  callOptions: { timeoutMs: number };
}

export const MISMATCH_MESSAGES = {
  team_mismatch: 'The skill was prepared for another team than the one you chose.',
  name_mismatch: 'The skill was prepared under another name than the one you chose.',
  plugin_mismatch: 'Your box named another plugin than the one you chose.',
  plugin_team_not_readable: 'You can’t read this team’s plugins.',
  plugin_removed: 'This plugin was removed from your team’s marketplace.',
  not_published_by_viewer: 'Only the person who published this plugin can change it.',
  plugin_not_found: 'Your team’s marketplace has no such plugin.',
};

export class SkillPublishMismatchError extends TambDomainError {
  override name = 'SkillPublishMismatchError';
  readonly mismatch: keyof typeof MISMATCH_MESSAGES;

  constructor(mismatch: keyof typeof MISMATCH_MESSAGES, phase?: 'after_restore') {
    const kept = phase ? ' The skill is back in your library, and is still published.' : '';
    super(`${MISMATCH_MESSAGES[mismatch]}${kept}`);
    this.mismatch = mismatch;
  }
}

export class PluginOwnershipReadError extends TambDomainError {
  override name = 'PluginOwnershipReadError';
}

const MISMATCHES = {
  team_not_readable: 'plugin_team_not_readable',
  removed_or_hidden: 'plugin_removed',
  published_by_someone_else: 'not_published_by_viewer',
  not_a_team_plugin: 'plugin_not_found',
  not_a_plugin_id: 'plugin_not_found',
} as const;

type PluginOwnership = { kind: 'own'; name: string; teamId: number } | { kind: keyof typeof MISMATCHES };

export const isPluginId = (id: string): boolean => /^[1-9]\d{0,18}$/.test(id) && BigInt(id) < 2n ** 63n;

async function readPluginOwnership(
  { service, callOptions }: PluginCalls,
  pluginId: string,
): Promise<PluginOwnership> {
  if (!isPluginId(pluginId)) return { kind: 'not_a_plugin_id' };
  const reply = await service()
    .getPlugin({ pluginId: BigInt(pluginId) }, callOptions)
    .catch((error: unknown) => {
      if (isConnectError(error, Code.NotFound)) return { plugin: undefined };
      if (isConnectError(error, Code.PermissionDenied)) return null;
      throw error;
    });
  if (!reply) return { kind: 'team_not_readable' };
  const { plugin } = reply;
  if (!plugin) return { kind: 'removed_or_hidden' };
  const teamId = plugin.marketplace?.teamId ?? 0;
  if (teamId <= 0) return { kind: 'not_a_team_plugin' };
  const { userId } = await service().getMe({}, callOptions);
  const isOwn = userId > 0 && plugin.publisher?.ownerUserId === userId;
  return isOwn ? { kind: 'own', name: plugin.name, teamId } : { kind: 'published_by_someone_else' };
}

export async function requireOwnPlugin(
  calls: PluginCalls,
  pluginId: string,
): Promise<{ name: string; teamId: number }> {
  const ownership = await readPluginOwnership(calls, pluginId).catch((cause: unknown) => {
    throw new PluginOwnershipReadError('Couldn’t find out whose plugin this is.', { cause });
  });
  if (ownership.kind !== 'own') throw new SkillPublishMismatchError(MISMATCHES[ownership.kind]);
  return ownership;
}
