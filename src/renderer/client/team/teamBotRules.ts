import { type AgentRow, isServerHosted } from '../roster/agentRow.ts';
import type { ShareAudience } from '../sharing/vocabulary.ts';

export const DETAILS_PANEL_GATE = 'orvo_bot_team_bot_details_panel';

/** A group chat can belong to a team too, but has none of a team Bot's pages. */
export const isTeamBotSurface = (bot: Pick<AgentRow, 'isGroup' | 'visibility'> | null | undefined): boolean =>
  bot?.visibility === 'team' && !bot.isGroup;

/** Each of its users has a session of their own with it. */
export const isMultiplayerBot = (bot: AgentRow | null | undefined, isGateOn: boolean): boolean =>
  isGateOn && isTeamBotSurface(bot) && isServerHosted(bot ?? undefined);

export const canManageBot = (bot: Pick<AgentRow, 'viewerIsOwner' | 'viewerCanManage'>): boolean =>
  bot.viewerIsOwner !== false || bot.viewerCanManage === true;

export const canPublishBot = (bot: AgentRow): boolean =>
  bot.visibility === 'team' && !bot.isAccessGrantsOnly && canManageBot(bot);

export const canBeShared = (bot: AgentRow): boolean => !bot.isGroup && isServerHosted(bot);

/** A private Bot that can't move into the team gives it a copy of itself. */
export const isSharedThroughCopy = (bot: AgentRow, isInPlaceOn: boolean): boolean =>
  bot.visibility !== 'team' && !(isInPlaceOn && bot.viewerAllowedActions?.includes('share_in_place'));

/** A team Bot reaches others either by its grants alone, or by being published. */
export function shareAudienceOf(bot: AgentRow): ShareAudience {
  if (bot.visibility !== 'team') return 'private';
  const isClosed = bot.isAccessGrantsOnly ? bot.isAccessOwnerOnly === true : bot.published === false;
  return isClosed ? 'private' : 'shared';
}

export const isPrivateToViewer = (bot: AgentRow): boolean =>
  bot.viewerIsOwner !== false && shareAudienceOf(bot) === 'private';
