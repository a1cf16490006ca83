import { type CommandCall, checkedCommands } from '../gateway/command.ts';
import { botRow } from '../gateway/events.ts';
import { outlineOf } from '../conversations/outline.ts';
import type { CloudParts } from '../parts.ts';
import { requireAnyBotFor } from '../sharing/botAccess.ts';
import { makeDraft } from '../sharing/teamDrafts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { type Bot, isOwnBot } from '../world/bot.ts';
import { createBot, duplicateBot, introduce } from './creation.ts';
import { deleteBot } from './deletion.ts';
import { createGroup, setMembers } from './groups.ts';
import { changeProfile, changeVoice, pictureOf, seedName } from './profile.ts';

const rowOf = (bot: Bot, { account, run }: CommandCall) =>
  botRow(bot, { activeId: account.bots.activeId(), run });

/** Changes a Bot, and answers with its row. */
function changing(id: string, call: CommandCall, change: (owner: CloudAccount, bot: Bot) => void) {
  const { owner, bot } = requireAnyBotFor(call.account, id, 'manage');
  change(owner, bot);
  return rowOf(call.account.bots.require(id), call);
}

function setFields(id: string, fields: Partial<Bot>, { account }: CommandCall): null {
  account.bots.change(account.bots.require(id).id, fields);
  return null;
}

function avatarOf({ id }: { id: string }, { account }: CommandCall) {
  const { picture } = account.bots.require(id);
  return { dataUrl: picture?.dataUrl ?? null, version: picture?.version ?? null };
}

/** The box lists the backend's Bots too, and passes changes of their profile on. */
export const botCommands = checkedCommands({
  countAgents: (_, { account }) => account.bots.all().filter(isOwnBot).length,
  listAgents: (_, call) =>
    call.account.bots
      .all()
      .filter(isOwnBot)
      .map((bot) => rowOf(bot, call)),

  createAgent(
    { clientNonce, harness, isKickstartRequested, isIntroductionSuppressed, teamBotTeamId, ...profile },
    call,
  ) {
    const runsOn = harness === 'temporal' ? 'server' : 'box';
    const bot = createBot(call.account, { ...profile, runsOn, creationNonce: clientNonce });
    if (teamBotTeamId !== undefined && !bot.team) makeDraft(call.account, bot, teamBotTeamId);
    if (isKickstartRequested && !isIntroductionSuppressed) introduce(call.account, bot);
    // Naming the nonce tells the coordinator that it may ask again.
    return { agent: rowOf(bot, call), clientNonce };
  },
  createAgentFromTemplate({ agentId, name, avatarShape, avatarColor }, call) {
    const bot = createBot(call.account, { id: agentId, name, avatarShape, avatarColor, runsOn: 'server' });
    introduce(call.account, bot);
    return { agent: rowOf(bot, call) };
  },
  duplicateAgent({ id, clientNonce }, call) {
    const copy = duplicateBot(call.account, requireAnyBotFor(call.account, id, 'own').bot, {
      creationNonce: clientNonce,
    });
    return { agent: rowOf(copy, call) };
  },
  kickstartAgent({ id }, { account }) {
    introduce(account, account.bots.require(id));
    return null;
  },
  deleteAgents({ ids }, { account, conversation }) {
    // Bots that are gone already count as deleted.
    const named = [...new Set(ids)].flatMap((id) => account.bots.find(id) ?? []);
    for (const bot of named) if (bot.runsOn === 'box') deleteBot(conversation, bot);
    const refusedAgentIds = named.filter((bot) => bot.runsOn === 'server').map((bot) => bot.id);
    return { transcript: [], ...(refusedAgentIds.length > 0 && { refusedAgentIds }) };
  },

  createGroup(
    { name, description, memberAgentIds, humanMemberUserIds: userIds, creationRoute, clientNonce },
    call,
  ) {
    const runsOn = creationRoute?.kind === 'temporal' ? 'server' : 'box';
    const wanted = { name, description, memberIds: memberAgentIds, userIds, creationNonce: clientNonce };
    return { agent: rowOf(createGroup(call.account, { ...wanted, runsOn }), call) };
  },
  setGroupMembers: ({ id, memberAgentIds }, call) =>
    changing(id, call, (owner, group) => setMembers(owner, group, memberAgentIds)),
  clearGeneratedRoomNameStamps({ rooms }, { account: { bots } }) {
    for (const { id, generatedName } of rooms)
      if (bots.find(id)?.name === generatedName) bots.edit(id, { namedBy: null });
    return null;
  },

  getConversationOutline: ({ id }, { account }) => outlineOf(account.transcript(account.bots.require(id).id)),

  updateAgent: ({ id, profile }, call) =>
    changing(id, call, (owner, bot) => changeProfile(owner, bot, profile)),
  setAgentVoice: ({ id, ...voice }, call) =>
    changing(id, call, (owner, bot) => changeVoice(owner, bot, voice)),
  seedConversationName: ({ id, prompt }, { account }) => ({
    outcome: seedName(account, account.bots.require(id), prompt) ? 'seeded' : 'kept',
  }),

  setAgentUnread({ id, isUnread }, { account: { bots } }) {
    bots.require(id);
    if (isUnread) bots.markUnread(id);
    else bots.markRead(id);
    return null;
  },
  setAgentHiddenFromSidebar({ id, isHidden }, call) {
    setFields(id, { isHidden }, call);
    return { stateUpdatedAt: call.account.bots.require(id).updatedAtMs };
  },
  setAgentNotifyOnUpdates: ({ id, isEnabled }, call) => setFields(id, { notifiesOnUpdates: isEnabled }, call),
  setAgentDraftingDisabled: ({ id, isDisabled }, call) =>
    setFields(id, { isDraftingDisabled: isDisabled }, call),
});

export const pictureCommands = ({ backendUrl }: Pick<CloudParts, 'backendUrl'>) =>
  checkedCommands({
    setAgentAvatarBytes: ({ id, pngBase64 }, call) =>
      changing(id, call, (owner, bot) =>
        changeProfile(owner, bot, { picture: pngBase64 ? pictureOf(pngBase64, backendUrl()) : null }),
      ),
    getAgentAvatar: avatarOf,
    getAgentNotificationAvatar: avatarOf,
  });
