import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { confirmRemoval } from '../parts/confirmRemoval.ts';
import { loginNameOf } from './loginDisplay.ts';
import { text } from './messages.ts';

/** Whose logins they are. A team Bot without a server id has no vault. */
export type LoginOwner = { kind: 'person' } | { kind: 'team-bot'; serverId: string; botName: string };

export type LoginValues = ArgsOf<'putOrvoBotVaultCredential'>;

export function useLoginVault(owner: LoginOwner) {
  const { orvoBotVault, teamBotLogins } = useClient();
  const say = useTranslate();
  const remove = (id: string): Promise<unknown> =>
    owner.kind === 'person'
      ? orvoBotVault.remove(id)
      : teamBotLogins.remove({ serverId: owner.serverId, id });
  return {
    /** `from` is the login that is changed. Null: a new one. */
    put: (login: LoginValues, from: VaultCredential | null): Promise<VaultCredential> =>
      owner.kind === 'person'
        ? orvoBotVault.putLogin(login)
        : teamBotLogins.put({ serverId: owner.serverId, ...login }, from),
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
