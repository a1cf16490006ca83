// A shared Bot lies in its owner's account. Everybody else who may use it has a stand-in in theirs: the same face and
// team, with their own conversation, unread count and place in the sidebar. Stand-ins come, change and go with the
// owner's Bot, so the rest of the cloud serves them like any other Bot of the caller.
import { isDeepStrictEqual } from 'node:util';
import { leaveGroups } from '../bots/groups.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount, WorldChange } from '../world/accounts.ts';
import { type Bot, isOwnBot } from '../world/bot.ts';
import { removeFromSidebar } from '../world/settings.ts';
import { nameOf } from '../world/teams.ts';
import { originalOf } from './botAccess.ts';
import { reachOf } from './grants.ts';

type Parts = Pick<CloudParts, 'accounts' | 'conversations'>;

export function keepStandIns(parts: Parts): void {
  const { accounts } = parts;
  const syncAll = () => {
    for (const viewer of accounts.all()) syncStandIns(viewer, parts);
  };
  const follow = (account: CloudAccount) =>
    account.changes.add((change) => {
      passOnRoomNews(account, change);
      if (change.kind === 'teams' || (change.kind === 'roster' && isOwnBot(change.bot))) syncAll();
    });
  for (const account of accounts.all()) follow(account);
  accounts.created.add((account) => {
    follow(account);
    syncAll();
  });
  syncAll();
}

/** A group chat takes place in its owner's account. The others hear of it as if it were in theirs. */
function passOnRoomNews(owner: CloudAccount, change: WorldChange): void {
  const room =
    change.kind === 'bot'
      ? change.bot
      : change.kind === 'transcript' && owner.bots.find(change.transcript.record.agentId);
  if (!room || !room.memberIds || !isOwnBot(room) || room.people.length === 0) return;
  for (const viewer of owner.allAccounts()) {
    const standIn: Bot | undefined = viewer === owner ? undefined : viewer.bots.find(room.id);
    if (!standIn || originalOf(viewer, standIn)?.bot !== room) continue;
    if (change.kind === 'transcript') viewer.changes.tell(change);
    else {
      const { isRunning, isComposing, speakingMemberId, activity, newestEntryId } = room;
      const live = { isRunning, isComposing, speakingMemberId, activity, newestEntryId };
      const { lastMessageId: entryId, lastMessagePreview: text } = room;
      if (entryId && entryId !== standIn.lastMessageId)
        viewer.bots.noteMessage(room.id, { entryId, text }, live);
      else viewer.bots.change(room.id, live);
    }
  }
}

function syncStandIns(viewer: CloudAccount, { accounts, conversations }: Parts): void {
  const held = viewer.bots.all().filter((bot) => !isOwnBot(bot));
  const kept = new Set<Bot>();
  for (const owner of accounts.all().filter((account) => account !== viewer))
    for (const bot of owner.bots.all().filter(mayBeShared)) {
      const reach = reachOf(viewer, owner, bot);
      if (!reach) continue;
      const { userId } = owner.identity;
      // All who are in a group chat share its one conversation.
      const sessionId = bot.memberIds ? '' : `member:${viewer.identity.userId}`;
      const shared = {
        ...sharedFieldsOf(bot),
        people: bot.people.map((one) => ({ ...one, isViewer: one.userId === viewer.identity.userId })),
        owner: { ...reach, userId, displayName: nameOf(owner), botId: bot.id, sessionId },
      };
      const standIn = held.find((one) => originalOf(viewer, one)?.bot === bot);
      if (standIn) {
        kept.add(standIn);
        const isCurrent = isDeepStrictEqual(shared, {
          ...sharedFieldsOf(standIn),
          people: standIn.people,
          owner: standIn.owner,
        });
        if (!isCurrent) viewer.bots.edit(standIn.id, shared);
      } else {
        // In a world saved long ago, several accounts have a Bot of this id.
        const id = viewer.bots.find(bot.id) ? `${bot.id}-of-${userId}` : bot.id;
        viewer.bots.create({ ...shared, id, runsOn: 'server', isHidden: reach.through === 'team' });
      }
    }
  // The conversation stays, for the day that the Bot is shared again.
  for (const standIn of held.filter((one) => !kept.has(one))) {
    conversations.of(viewer).turns.endAllOf(standIn.id);
    leaveGroups(viewer, standIn);
    removeFromSidebar(viewer, standIn.id);
    viewer.bots.remove(standIn.id);
  }
}

const mayBeShared = (bot: Bot) =>
  isOwnBot(bot) && (bot.memberIds ? bot.people.length > 0 : bot.team !== null || bot.hasGrants === true);

const sharedFieldsOf = (bot: Bot) => ({
  name: bot.name,
  description: bot.description,
  title: bot.title,
  avatarShape: bot.avatarShape,
  avatarColor: bot.avatarColor,
  picture: bot.picture,
  voice: bot.voice,
  memberIds: bot.memberIds,
  team: bot.team,
  hasGrants: bot.hasGrants ?? false,
  isReadOnly: bot.isReadOnly ?? false,
  allowsCollaboratorRoutines: bot.allowsCollaboratorRoutines ?? false,
});
