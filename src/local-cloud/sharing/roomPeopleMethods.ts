import type { HandlerContext } from '@connectrpc/connect';
import { RoomsMethods } from '../../proto/duzaziru/v1/rooms_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { recordOf } from '../bots/botRecord.ts';
import { nameAfterMembers } from '../bots/groups.ts';
import type { Person } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { nameOf, teamsOf } from '../world/teams.ts';
import { requireBotFor } from './botAccess.ts';
import { userOf } from './grants.ts';

export function roomPeopleMethods() {
  const personOf = (userId: number, context: HandlerContext): Person => {
    const teammates = teamsOf(callerOf(context)).all.flatMap(({ people = [] }) => people);
    const teammate = teammates.find((person) => person.userId === userId);
    if (teammate) return { userId, displayName: teammate.displayName };
    const user = userOf(callerOf(context), userId);
    if (!user) throw new Refused('not-found', `There is no user ${userId}.`);
    return { userId, displayName: nameOf(user) };
  };
  return backendMethods('OrvoBotService', RoomsMethods, {
    addOrvoBotRoomPeople: (request, context) =>
      replacePeople(
        request,
        [...new Set(request.userIds)].map((userId) => personOf(userId, context)),
        context,
      ),
    removeOrvoBotRoomPeople: (request, context) => replacePeople(request, [], context),
  });
}

function replacePeople(
  { agentId, userIds }: { agentId: string; userIds: number[] },
  added: Person[],
  context: HandlerContext,
) {
  const caller = callerOf(context);
  const { owner: account, bot: room } = requireBotFor(caller, agentId, 'use');
  if (!room.memberIds) throw new Refused('conflict', `${room.name} isn’t a group chat.`, 'group/not-a-group');
  const kept = room.people.filter(({ userId }) => !userIds.includes(userId));
  account.bots.edit(room.id, { people: [...kept, ...added] });
  nameAfterMembers(account, room.id);
  return { agent: recordOf(room) };
}
