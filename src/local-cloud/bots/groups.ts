import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { membersOf, teamsOf } from '../world/teams.ts';
import { createBot, type WantedBot } from './creation.ts';

/** A group chat with people belongs to their team, and lists its maker first. */
export function createGroup(
  account: CloudAccount,
  { userIds = [], ...wanted }: WantedBot & { memberIds: string[]; userIds?: readonly number[] | undefined },
): Bot {
  const memberIds = checkedMembers(account, wanted.memberIds);
  if (userIds.length === 0) return createBot(account, { ...wanted, memberIds });
  const team = teamsOf(account).all.find((one) =>
    userIds.every((id) => membersOf(account, one).some(({ userId }) => userId === id)),
  );
  if (!team || wanted.runsOn !== 'server')
    throw new Refused('invalid', 'People join only group chats of their team.', 'group/not-in-team');
  const people = membersOf(account, team)
    .filter(({ userId, isViewer }) => isViewer || userIds.includes(userId))
    .map(({ userId, displayName, isViewer }) => ({ userId, displayName, isViewer }));
  return createBot(account, { ...wanted, memberIds, people, team: { id: team.id, publishedAtMs: null } });
}

/** The chat tells who came and who went. */
export function setMembers(account: CloudAccount, group: Bot, wantedIds: readonly string[]): void {
  const before = group.memberIds;
  if (!before) throw new Refused('conflict', `${group.name} isn’t a group chat.`, 'group/not-a-group');
  const memberIds = checkedMembers(account, wantedIds);
  for (const id of memberIds) if (!before.includes(id)) tell(account, group, 'bot-added', id);
  for (const id of before) if (!memberIds.includes(id)) tell(account, group, 'bot-removed', id);
  account.bots.edit(group.id, { memberIds });
  nameAfterMembers(account, group.id);
}

/** A group chat with people that nobody has named goes by whoever is in it now. */
export function nameAfterMembers({ bots }: CloudAccount, groupId: string): void {
  const { people, memberIds, namedBy } = bots.require(groupId);
  if (people.length === 0 || namedBy !== null) return;
  const names = [
    ...people.map(({ displayName }) => displayName),
    ...(memberIds ?? []).map((id) => bots.require(id).name),
  ];
  bots.edit(groupId, { name: names.join(', ') });
}

/** A group chat outlives its last member, for the sake of what was said in it. */
export function leaveGroups(account: CloudAccount, { id }: Bot): void {
  for (const group of account.bots.all()) {
    if (!group.memberIds?.includes(id)) continue;
    tell(account, group, 'bot-removed', id);
    account.bots.edit(group.id, { memberIds: group.memberIds.filter((memberId) => memberId !== id) });
  }
}

function checkedMembers({ bots }: CloudAccount, ids: readonly string[]): string[] {
  if (ids.length === 0) throw new Refused('invalid', 'A group chat needs a Bot.', 'group/no-members');
  if (ids.some((id) => bots.require(id).memberIds))
    throw new Refused('invalid', 'A group chat can’t join another one.', 'group/nested');
  return [...new Set(ids)];
}

function tell(account: CloudAccount, group: Bot, type: 'bot-added' | 'bot-removed', id: string): void {
  const bot = { id, name: account.bots.require(id).name };
  account.transcript(group.id).append({ kind: 'event', event: { type, bot } });
}
