import type { HandlerContext } from '@connectrpc/connect';
import {
  AgentsMethods,
  type CreateOrvoBotAgentRequest,
  OrvoBotAgentHarnessKind,
  type UpdateOrvoBotAgentRequest,
} from '../../proto/duzaziru/v1/agents_pb.js';
import { RoomsMethods } from '../../proto/duzaziru/v1/rooms_pb.js';
import { RuntimeCapabilitiesMethods } from '../../proto/duzaziru/v1/runtime_capabilities_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { Conversations } from '../conversations/conversations.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { slackConnectionsOf } from '../slack-app/connections.ts';
import { teamsConnectionsOf } from '../teams-app/connections.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { type Bot, isOwnBot } from '../world/bot.ts';
import { recordOf, requireServerBot } from './botRecord.ts';
import { createBot, duplicateBot, introduce } from './creation.ts';
import { deleteBot } from './deletion.ts';
import { createGroup, setMembers } from './groups.ts';
import { changeProfile, changeVoice, type ProfileChange, pictureOfDataUrl } from './profile.ts';

/** The same changes, for Bots that live on the server. */
export const botMethods = ({ conversations }: { conversations: Conversations }) => [
  backendMethods('OrvoBotService', RuntimeCapabilitiesMethods, {
    getOrvoBotRuntimeCapabilities: () => ({
      capabilities: {
        durableIdentityEnabled: true,
        durableIdentityWritesEnabled: true,
        temporalCreationEnabled: true,
        serverRoomsEnabled: true,
      },
    }),
  }),
  backendMethods('OrvoBotService', AgentsMethods, {
    listOrvoBotAgents: (_, context) => ({
      agents: callerOf(context).bots.all().filter(isOwnBot).map(recordOf),
      slackConnections: slackConnectionsOf(callerOf(context)),
      teamsConnections: teamsConnectionsOf(callerOf(context)),
    }),
    listOrvoBotTeamAgents: (_, context) => ({
      entries: callerOf(context)
        .bots.all()
        .flatMap((bot) => (bot.team || bot.owner ? { agent: recordOf(bot) } : [])),
      slackConnections: slackConnectionsOf(callerOf(context)),
      teamsConnections: teamsConnectionsOf(callerOf(context)),
    }),
    createOrvoBotAgent: (request, context) =>
      create(request, context, request.harness === OrvoBotAgentHarnessKind.TEMPORAL ? 'server' : 'box'),
    createOrvoBotTemporalAgent: (request, context) => create(request, context, 'server'),
    duplicateOrvoBotAgent({ sourceAgentId, agentId }, context) {
      const account = callerOf(context);
      const copy = duplicateBot(account, requireBotFor(account, sourceAgentId, 'own').bot, {
        id: agentId || undefined,
      });
      return { agent: recordOf(copy) };
    },
    updateOrvoBotAgent: (request, context) =>
      changing(request.id, context, (account, bot) =>
        changeProfile(account, bot, profileChangeOf(request, context)),
      ),
    setOrvoBotAgentVoice: ({ id, ...voice }, context) =>
      changing(id, context, (account, bot) => changeVoice(account, bot, voice)),
    setOrvoBotAgentDraftingDisabled({ id, disabled }, context) {
      changing(id, context, ({ bots }, bot) => bots.edit(bot.id, { isDraftingDisabled: disabled }));
      return {};
    },
    deleteOrvoBotAgent({ id }, context) {
      const account = callerOf(context);
      deleteBot(conversations.of(account), requireBotFor(account, id, 'own').bot);
      return {};
    },
  }),
  backendMethods('OrvoBotService', RoomsMethods, {
    createOrvoBotRoom({ agentId, name, description, memberAgentIds, humanMemberUserIds: userIds }, context) {
      const wanted = { id: agentId || undefined, name, description, memberIds: memberAgentIds, userIds };
      return { agent: recordOf(createGroup(callerOf(context), { ...wanted, runsOn: 'server' })) };
    },
    setOrvoBotRoomMembers: ({ agentId, memberAgentIds }, context) =>
      changing(agentId, context, (account, group) => setMembers(account, group, memberAgentIds)),
  }),
];

function create(request: CreateOrvoBotAgentRequest, context: HandlerContext, runsOn: Bot['runsOn']) {
  const { agentId, name, description, title, purpose, origin, avatarDataUrl } = request;
  const account = callerOf(context);
  const bot = createBot(account, {
    id: agentId || undefined,
    avatarShape: request.avatarShape || undefined,
    avatarColor: request.avatarColor || undefined,
    picture: avatarDataUrl ? pictureOfDataUrl(avatarDataUrl, context.url) : null,
    name,
    description,
    title,
    purpose,
    origin,
    runsOn,
  });
  if (request.kickstartRequested && !request.introductionSuppressed) introduce(account, bot);
  const harness = bot.runsOn === 'server' ? OrvoBotAgentHarnessKind.TEMPORAL : OrvoBotAgentHarnessKind.BOX;
  return { agent: recordOf(bot), harness };
}

/** Changes a Bot, and answers with its record. */
function changing(id: string, context: HandlerContext, change: (account: CloudAccount, bot: Bot) => void) {
  const { owner, bot } = requireBotFor(callerOf(context), id, 'manage');
  change(owner, bot);
  return { agent: recordOf(requireServerBot(callerOf(context), id)) };
}

function profileChangeOf(request: UpdateOrvoBotAgentRequest, { url }: HandlerContext): ProfileChange {
  const { avatarChange, partialUpdate } = request;
  // An update that isn't partial empties what it leaves out.
  const absent = partialUpdate ? undefined : '';
  const { name = absent, description = absent, title = absent, avatarShape, avatarColor } = request;
  return {
    name,
    description,
    title,
    avatarShape,
    avatarColor,
    ...(avatarChange.case === 'clearAvatar' && { picture: null }),
    ...(avatarChange.case === 'avatarDataUrl' && { picture: pictureOfDataUrl(avatarChange.value, url) }),
  };
}
