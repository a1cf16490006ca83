import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import {
  OrvoBotAgentApprovalMode,
  OrvoBotAgentKind,
  OrvoBotAutomationPolicyAction,
  type OrvoBotAgentSchema,
  OrvoBotAgentViewerAccess,
  OrvoBotAgentViewerAction,
  OrvoBotAgentVisibility,
} from '../../proto/duzaziru/v1/agents_pb.js';
import type { CloudAccount } from '../world/accounts.ts';
import { type Bot, mayCreateRoutines, mayManageBot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { seededId } from '../world/setup/startingIds.ts';

const VIEWER_ACCESS = {
  direct: OrvoBotAgentViewerAccess.DIRECT,
  group: OrvoBotAgentViewerAccess.GROUP,
  team: OrvoBotAgentViewerAccess.TEAM,
};

/** The backend's records have ids of their own. */
export const recordIdOf = ({ id }: Pick<Bot, 'id'>) => seededId(`record of ${id}`);

export const recordOf = (bot: Bot): MessageInitShape<typeof OrvoBotAgentSchema> => ({
  id: recordIdOf(bot),
  agentId: bot.id,
  name: bot.name,
  description: bot.description,
  title: bot.title,
  avatarShape: bot.avatarShape,
  avatarColor: bot.avatarColor,
  ...(bot.picture && { avatarVersion: bot.picture.version, avatarUrl: bot.picture.url }),
  ...bot.voice,
  harness: bot.runsOn === 'server' ? 'temporal' : 'box',
  kind: bot.memberIds ? OrvoBotAgentKind.ROOM : OrvoBotAgentKind.AGENT,
  // Counts only for a group chat.
  memberAgentIds: bot.memberIds ?? [bot.id],
  people: [...bot.people],
  ...((bot.team || bot.owner) && { publicDescription: bot.description }),
  visibility: OrvoBotAgentVisibility[bot.team ? 'TEAM' : 'OWNER'],
  ...(bot.team && {
    teamId: bot.team.id,
    ...(bot.team.isGrantsOnly && { accessGrantsOnly: true, accessOwnerOnly: !bot.hasGrants }),
    routinePolicy: routinePolicyOf(bot),
    ...(bot.team.publishedAtMs !== null && { publishedAt: timestampFromMs(bot.team.publishedAtMs) }),
  }),
  ...(bot.owner && {
    viewerIsOwner: false,
    viewerCanManage: bot.owner.canManage,
    viewerAccess: VIEWER_ACCESS[bot.owner.through],
    viewerSessionId: bot.owner.sessionId,
    ownerDisplayName: bot.owner.displayName,
  }),
  ...(canMoveIntoTeam(bot) && { viewerAllowedActions: [OrvoBotAgentViewerAction.SHARE_IN_PLACE] }),
  ...(bot.hasGrants && !bot.team && { sharedWithOthers: true }),
  ...(!bot.memberIds && {
    autoReview: { approvalMode: OrvoBotAgentApprovalMode[bot.isReadOnly ? 'READ_ONLY' : 'UNSPECIFIED'] },
  }),
  ...(bot.messagingGroup && { role: 'messaging_group' }),
  draftingDisabled: bot.isDraftingDisabled,
  createdAtMs: BigInt(bot.createdAtMs),
  updatedAtMs: BigInt(bot.updatedAtMs),
});

/** Still its owner's alone, and of a kind that a team can have. */
export const isShareable = (bot: Bot): boolean =>
  bot.runsOn === 'server' && !bot.memberIds && !bot.team && !bot.owner;

/** The Bot of a phone's group chat stays with its user; the team can have a copy. */
export const canMoveIntoTeam = (bot: Bot): boolean => isShareable(bot) && !bot.messagingGroup;

export const routinePolicyOf = (bot: Bot) => ({
  allowCollaboratorCreation: bot.allowsCollaboratorRoutines ?? false,
  viewerAllowedActions: [
    ...(mayCreateRoutines(bot) ? [OrvoBotAutomationPolicyAction.CREATE] : []),
    ...(mayManageBot(bot) ? [OrvoBotAutomationPolicyAction.CHANGE_POLICY] : []),
  ],
});

/** Finds a Bot by its own id, or by that of its record. The backend knows nothing of the Bots in the box. */
export function requireServerBot({ bots }: CloudAccount, id: string): Bot {
  const bot = bots.find(id) ?? bots.all().find((one) => recordIdOf(one) === id);
  if (bot?.runsOn !== 'server')
    throw new Refused('not-found', `The server has no Bot ${id}.`, 'agent/not-found');
  return bot;
}
