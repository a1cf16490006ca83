import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { SharingWrites } from '../roster/sharing.ts';

export type PublishResult = ResultOf<'publishOrvoBotAgent'>;
export type UnpublishResult = ResultOf<'unpublishOrvoBotAgent'>;

export const isPublished = ({ kind }: PublishResult): boolean =>
  kind === 'published' || kind === 'already_published';

export const isUnpublished = ({ kind }: UnpublishResult): boolean =>
  kind === 'unpublished' || kind === 'not_published';

/** The roster shows the result at once, ahead of the team list. */
export interface BotPublishing {
  publish(agentId: string): Promise<PublishResult>;
  unpublish(agentId: string): Promise<UnpublishResult>;
}

export function createBotPublishing({
  desktop,
  roster,
}: Pick<ModuleDeps, 'desktop'> & { roster: Pick<SharingWrites, 'bindPublished'> }): BotPublishing {
  const isListedAsPublished = async (agentId: string) =>
    (await desktop.listOrvoBotTeamAgents()).some((bot) => bot.agentId === agentId && bot.published);
  return {
    async publish(agentId) {
      const setPublished = roster.bindPublished(agentId);
      const result = await withLostWriteCheck<PublishResult>(
        desktop.publishOrvoBotAgent({ agentId }),
        async () => ({ kind: (await isListedAsPublished(agentId)) ? 'published' : 'unknown' }),
        isPublished,
      );
      if (isPublished(result)) setPublished(true);
      return result;
    },
    async unpublish(agentId) {
      const setPublished = roster.bindPublished(agentId);
      const result = await withLostWriteCheck<UnpublishResult>(
        desktop.unpublishOrvoBotAgent({ agentId }),
        async () => ({ kind: (await isListedAsPublished(agentId)) ? 'unknown' : 'unpublished' }),
        isUnpublished,
      );
      if (isUnpublished(result)) setPublished(false);
      return result;
    },
  };
}
