import { useMemo } from 'react';
import type { InviteCreation } from '../../../contracts/host/botAccess.ts';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { createKeyedWrites } from '../reads/keyedWrites.ts';
import { useClient } from '../useClient.tsx';

type BotInvites = ResultOf<'listOrvoBotAgentInvites'>;

function withoutInvitesOf({ invites, capUsage }: BotInvites, email: string): BotInvites {
  const kept = invites.filter((invite) => invite.email.toLowerCase() !== email.toLowerCase());
  const removed = invites.length - kept.length;
  return { invites: kept, capUsage: capUsage && { ...capUsage, used: Math.max(0, capUsage.used - removed) } };
}

/** The open invites of Bots, by server id. */
export function createBotInvitesStore({ desktop, clock, session }: ModuleDeps) {
  const lists = createKeyedResource({
    name: 'listOrvoBotAgentInvites',
    read: (serverId) => desktop.listOrvoBotAgentInvites({ serverId }),
    lifetime: 'watched',
    clock,
  });
  const write = createKeyedWrites(lists, session);
  return {
    ...lists,
    create: (serverId: string, email: string, sendEmail: boolean): Promise<InviteCreation> =>
      write(serverId, () =>
        desktop.createOrvoBotAgentInvite({ serverId, email, sendEmail, language: texts.get().locale }),
      ),
    revoke: (serverId: string, email: string) =>
      write(serverId, async () => {
        const loaded = shownValue(lists.snapshotsFor(serverId).get());
        if (loaded) lists.replace(serverId, withoutInvitesOf(loaded, email));
        await desktop.revokeOrvoBotAgentInvite({ serverId, email });
      }),
  };
}

export function useBotInvites(serverId: string) {
  const { botInvites } = useClient();
  return useMemo(
    () => ({
      snapshots: botInvites.snapshotsFor(serverId),
      create: (email: string, sendEmail: boolean) => botInvites.create(serverId, email, sendEmail),
      revoke: (email: string) => botInvites.revoke(serverId, email),
      reload: () => botInvites.refresh(serverId),
      watch: () => botInvites.watch(serverId),
    }),
    [botInvites, serverId],
  );
}
