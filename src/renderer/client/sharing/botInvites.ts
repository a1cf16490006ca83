import { useMemo } from 'react';
import type { AccessInvite, InviteCreation } from '../../../contracts/host/botAccess.ts';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { createKeyedWrites } from '../reads/keyedWrites.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { useClient } from '../useClient.tsx';

type BotInvites = ResultOf<'listOrvoBotAgentInvites'>;

const isFor =
  (email: string) =>
  (invite: AccessInvite): boolean =>
    invite.email.toLowerCase() === email.trim().toLowerCase();

const lastSharedAtMsOf = ({ invites }: BotInvites, email: string) =>
  invites.find(isFor(email))?.lastSharedAtMs;

function withoutInvitesOf({ invites, capUsage }: BotInvites, email: string): BotInvites {
  const isGone = isFor(email);
  const kept = invites.filter((invite) => !isGone(invite));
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
  const write = createKeyedWrites(lists);
  return {
    ...lists,
    create: (serverId: string, email: string, sendEmail: boolean): Promise<InviteCreation> =>
      write(serverId, async () => {
        const known = shownValue(lists.snapshotsFor(serverId).get());
        const invite = { serverId, email, language: texts.get().locale };
        const created = await withLostWriteCheck<InviteCreation | null>(
          desktop.createOrvoBotAgentInvite({ ...invite, sendEmail }),
          async () => {
            const now = await desktop.listOrvoBotAgentInvites({ serverId });
            if (!known || lastSharedAtMsOf(now, email) === lastSharedAtMsOf(known, email)) return null;
            // Only this tells its link. The first call has sent the mail.
            const again = await desktop.createOrvoBotAgentInvite({ ...invite, sendEmail: false });
            return again.kind === 'created' ? { ...again, inviteEmailSent: sendEmail } : again;
          },
          (found) => found?.kind === 'created',
          session.accountScope(),
        );
        return created!;
      }),
    revoke: (serverId: string, email: string) =>
      write(serverId, async () => {
        const loaded = shownValue(lists.snapshotsFor(serverId).get());
        if (loaded) lists.replace(serverId, withoutInvitesOf(loaded, email));
        await withLostWriteCheck<BotInvites | null>(
          desktop.revokeOrvoBotAgentInvite({ serverId, email }).then(() => null),
          () => desktop.listOrvoBotAgentInvites({ serverId }),
          (now) => now !== null && !now.invites.some(isFor(email)),
          session.accountScope(),
        );
      }),
  };
}

export function useBotInvites(serverId: string) {
  const { botInvites } = useClient();
  return useMemo(
    () => ({
      create: (email: string, sendEmail: boolean) => botInvites.create(serverId, email, sendEmail),
      revoke: (email: string) => botInvites.revoke(serverId, email),
      reload: () => botInvites.refresh(serverId),
      watch: () => botInvites.watch(serverId),
    }),
    [botInvites, serverId],
  );
}
