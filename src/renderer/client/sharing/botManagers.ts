import { useEffect, useMemo } from 'react';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { createKeyedWrites } from '../reads/keyedWrites.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { useClient } from '../useClient.tsx';

/** The user ids of Bots' managers, by server id. */
export function createBotManagersStore({ desktop, clock, session }: ModuleDeps) {
  const lists = createKeyedResource({
    name: 'listOrvoBotAgentManagers',
    read: (serverId) => desktop.listOrvoBotAgentManagers({ serverId }),
    lifetime: 'watched',
    clock,
  });
  const inTurn = createKeyedWrites(lists);
  const write = async (
    serverId: string,
    call: () => Promise<void>,
    isAsWanted: (ids: number[]) => boolean,
  ) => {
    await inTurn(serverId, () =>
      withLostWriteCheck<number[] | null>(
        call().then(() => null),
        () => desktop.listOrvoBotAgentManagers({ serverId }),
        (userIds) => userIds !== null && isAsWanted(userIds),
        session.accountScope(),
      ),
    );
  };
  return {
    ...lists,
    add: (serverId: string, userId: number) =>
      write(
        serverId,
        () => desktop.addOrvoBotAgentManager({ serverId, userId }),
        (userIds) => userIds.includes(userId),
      ),
    remove: (serverId: string, userId: number) =>
      write(
        serverId,
        () => desktop.removeOrvoBotAgentManager({ serverId, userId }),
        (userIds) => !userIds.includes(userId),
      ),
  };
}

export function useBotManagers(serverId: string) {
  const { botManagers } = useClient();
  useEffect(() => botManagers.watch(serverId), [botManagers, serverId]);
  return useMemo(
    () => ({
      snapshots: botManagers.snapshotsFor(serverId),
      add: (userId: number) => botManagers.add(serverId, userId),
      remove: (userId: number) => botManagers.remove(serverId, userId),
      revalidate: () => botManagers.refresh(serverId),
    }),
    [botManagers, serverId],
  );
}
