import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { VaultCredential } from '../../../contracts/host/vault.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { text } from './messages.ts';
import { createVaultWrites, isSameLogin, type VaultWrites } from './vaultWrites.ts';

/** The logins in the vaults of team Bots, by the Bot's server id. A Bot without one has no vault. */
export function createTeamBotLogins({
  desktop,
  session,
  clock,
}: Pick<ModuleDeps, 'desktop' | 'session' | 'clock'>) {
  const logins = createKeyedResource({
    name: 'listTeamBotVaultLogins',
    read: (serverId) => desktop.listTeamBotVaultLogins({ serverId }),
    lifetime: 'revalidate',
    clock,
  });
  const vaults = new Map<string, VaultWrites>();
  const writesOf = (serverId: string) => {
    const writes =
      vaults.get(serverId) ??
      createVaultWrites({
        session,
        list: () => desktop.listTeamBotVaultLogins({ serverId }),
        show: (items) => logins.replace(serverId, items),
        reread: () => logins.reread(serverId),
      });
    vaults.set(serverId, writes);
    return writes;
  };
  /** Several people manage a team Bot. */
  async function requireUnchanged(serverId: string, from: VaultCredential): Promise<void> {
    const now = await desktop.listTeamBotVaultLogins({ serverId });
    logins.replace(serverId, now);
    if (now.find(({ id }) => id === from.id)?.updatedAtMs !== from.updatedAtMs)
      throw changedElsewhere(text.loginChanged);
  }
  return {
    ...logins,
    /**
     * Without `from`, it adds. Refuses when somebody else has changed the login since `from` was read. An empty
     * password leaves that of a login as it is.
     */
    async put(login: ArgsOf<'putTeamBotVaultLogin'>, from: VaultCredential | null) {
      if (from) await requireUnchanged(login.serverId, from);
      const writes = writesOf(login.serverId);
      const write = ({ id }: { id: string } = login) => desktop.putTeamBotVaultLogin({ ...login, id });
      return login.id === '' ? writes.add(write, isSameLogin(login)) : writes.change(write);
    },
    remove: (login: ArgsOf<'deleteTeamBotVaultLogin'>) =>
      writesOf(login.serverId).remove(login.id, () => desktop.deleteTeamBotVaultLogin(login)),
  };
}

export type TeamBotLogins = Pick<
  ReturnType<typeof createTeamBotLogins>,
  'snapshotsFor' | 'load' | 'refresh' | 'reread' | 'put' | 'remove'
>;
