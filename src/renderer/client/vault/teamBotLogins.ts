import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { createVaultWrites, isSameLogin } from './vaultWrites.ts';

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
  const writesOf = (serverId: string) =>
    createVaultWrites({
      session,
      reread: () => logins.reread(serverId),
      latest: () => shownValue(logins.snapshotsFor(serverId).get()),
    });
  return {
    ...logins,
    /** An empty id adds. An empty password leaves that of a login as it is. */
    put: (login: ArgsOf<'putTeamBotVaultLogin'>) =>
      writesOf(login.serverId).put(login.id, () => desktop.putTeamBotVaultLogin(login), isSameLogin(login)),
    remove: (login: ArgsOf<'deleteTeamBotVaultLogin'>) =>
      writesOf(login.serverId).remove(login.id, () => desktop.deleteTeamBotVaultLogin(login)),
  };
}

export type TeamBotLogins = Pick<
  ReturnType<typeof createTeamBotLogins>,
  'snapshotsFor' | 'load' | 'refresh' | 'reread' | 'put' | 'remove'
>;
