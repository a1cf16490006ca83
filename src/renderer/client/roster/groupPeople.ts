import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { RosterContext } from './rosterContext.ts';

export interface GroupPeopleWrites {
  addGroupPeople(request: { id: string; userIds: number[] }): Promise<void>;
  removeGroupPeople(request: { id: string; userIds: number[] }): Promise<void>;
}

/** Never sent twice: somebody else may have changed the group since. When an answer is lost, the lists tell. */
export function createGroupPeopleWrites(context: RosterContext): GroupPeopleWrites {
  const { desktop, scope } = context;

  /** A group chat that the user has left is on neither list. */
  async function readPeople(id: string) {
    const [own, team] = await Promise.all([
      desktop.readServerRoster({ isOutdated: true }),
      desktop.listOrvoBotTeamAgents(),
    ]);
    const group =
      (own.status === 'ready' && own.agents.find((agent) => agent.id === id)) ||
      team.find(({ agentId }) => agentId === id);
    return (group?.people ?? []).map(({ userId }) => userId);
  }

  async function changePeople(
    id: string,
    write: Promise<unknown>,
    isAsWanted: (present: readonly (number | undefined)[]) => boolean,
  ) {
    try {
      await withLostWriteCheck<Awaited<ReturnType<typeof readPeople>> | null>(
        write.then(() => null),
        () => readPeople(id),
        (present) => present !== null && isAsWanted(present),
        scope,
      );
    } finally {
      context.refreshServerRoster();
      context.refreshTeamAgents();
    }
  }

  return {
    removeGroupPeople: ({ id, userIds }) =>
      changePeople(id, desktop.removeOrvoBotRoomPeople({ agentId: id, userIds }), (present) =>
        userIds.every((userId) => !present.includes(userId)),
      ),
    addGroupPeople: ({ id, userIds }) =>
      changePeople(id, desktop.addOrvoBotRoomPeople({ agentId: id, userIds }), (present) =>
        userIds.every((userId) => present.includes(userId)),
      ),
  };
}
