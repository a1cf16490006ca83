import type { PublishRequest, UnpublishRequest } from '../../../contracts/coordinator/skillPublishing.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { skillKeyOf } from '../../../foundation/model/bots/skillNames.ts';
import {
  isPluginId,
  type PluginCalls,
  requireOwnPlugin,
  SkillPublishMismatchError,
} from './pluginOwnership.ts';

const PACK_BYTE_LIMIT = 10 * 1024 * 1024;
const PUBLISH_TIMEOUT_MS = 120_000;

export class PluginPackTooLargeError extends TambDomainError {
  override name = 'PluginPackTooLargeError';
}

export type SkillPublisher = ReturnType<typeof createSkillPublisher>;

/** Every check comes before the upload. */
export function createSkillPublisher(calls: PluginCalls) {
  const { service, callOptions } = calls;

  const remove = async (
    { pluginId, teamId }: { pluginId: string; teamId: number },
    publisherOnly: boolean,
  ) => {
    if (!isPluginId(pluginId)) throw new SkillPublishMismatchError('plugin_not_found');
    await service().unpublishPlugin({ pluginId: BigInt(pluginId), teamId, publisherOnly }, callOptions);
    return null;
  };

  return {
    async listTeams() {
      const { teams } = await service().getTeams({}, callOptions);
      return teams
        .filter(({ isDirectMember }) => isDirectMember)
        .map(({ id, name }) => ({ teamId: id, name }));
    },

    async publish({ selection, pack: { pluginTarGzBase64, ...pack } }: PublishRequest) {
      const selected =
        selection.kind === 'sync'
          ? await requireOwnPlugin(calls, selection.pluginId)
          : { teamId: selection.teamId, name: skillKeyOf(selection.skillName) };
      if (pack.teamId !== selected.teamId) throw new SkillPublishMismatchError('team_mismatch');
      if (selected.name === '' || pack.name !== selected.name)
        throw new SkillPublishMismatchError('name_mismatch');
      if (Buffer.byteLength(pluginTarGzBase64, 'base64') > PACK_BYTE_LIMIT) {
        reportDesktopEdgeFailureClass('skill-publish', 'plugin-publish', 'PackTooLarge');
        throw new PluginPackTooLargeError('This skill’s files are larger than 10 MB.');
      }
      const request = {
        ...pack,
        pluginTarGz: Buffer.from(pluginTarGzBase64, 'base64'),
        ...(selection.kind === 'sync' && { expectedPluginId: BigInt(selection.pluginId) }),
      };
      const reply = await service().publishPlugin(request, { timeoutMs: PUBLISH_TIMEOUT_MS });
      const pluginId = String(reply.pluginId);
      if (selection.kind === 'sync' && pluginId !== selection.pluginId)
        reportDesktopEdgeFailureClass('skill-publish', 'publish-selection', 'sync_landed_elsewhere');
      return { pluginId, commitSha: reply.commitSha };
    },

    checkUnpublish: async (pluginId: string) => ({
      desktopTeamId: (await requireOwnPlugin(calls, pluginId)).teamId,
    }),

    async unpublish(request: UnpublishRequest) {
      if (request.kind === 'listing') return remove(request.selection, false);
      const { selection, boxTarget, desktopTeamId } = request;
      if (boxTarget.pluginId !== selection.pluginId)
        throw new SkillPublishMismatchError('plugin_mismatch', 'after_restore');
      if (boxTarget.teamId !== desktopTeamId)
        throw new SkillPublishMismatchError('team_mismatch', 'after_restore');
      return remove(boxTarget, true);
    },
  };
}
