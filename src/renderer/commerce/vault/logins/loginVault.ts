import { useRef } from 'react';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { type LoginToSave, savedLoginOf } from '../../../client/vault/mergedItems.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { confirmRemoval } from '../parts/confirmRemoval.ts';
import { loginNameOf } from './loginDisplay.ts';
import { text } from './messages.ts';

/** Whose logins they are. A team Bot without a server id has no vault. */
export type LoginOwner = { kind: 'person' } | { kind: 'team-bot'; serverId: string; botName: string };

export function useLoginVault(owner: LoginOwner) {
  const { orvoBotVault, teamBotLogins } = useClient();
  const say = useTranslate();
  const tries = useRef<LoginToSave[]>([]);
  const remove = (id: string): Promise<unknown> =>
    owner.kind === 'person'
      ? orvoBotVault.remove(id)
      : teamBotLogins.remove({ serverId: owner.serverId, id });
  return {
    /** `from` is the login that is changed. Null: a new one. */
    put(login: LoginToSave, from: VaultCredential | null): Promise<VaultCredential> {
      if (owner.kind === 'team-bot') return teamBotLogins.put({ serverId: owner.serverId, ...login }, from);
      const known = from ? [savedLoginOf(from), ...tries.current] : [];
      tries.current.push(login);
      return orvoBotVault.putLogin(login, known);
    },
    /** Asks first. True when the login is gone. */
    confirmRemoval: (login: VaultCredential): Promise<boolean> =>
      confirmRemoval(
        {
          title: say(text.removeTitle),
          description: say(text.removeDescription, {
            botName: owner.kind === 'person' ? 'Orvo Bot' : owner.botName,
            name: loginNameOf(login),
          }),
          remove: () => remove(login.id),
        },
        say,
      ),
  };
}
