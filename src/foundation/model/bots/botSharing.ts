/** Who has a Bot: the user who made it, or a team. */
export type BotVisibility = 'owner' | 'team';

/** Never translated, since the backend knows a Bot that nobody has set up by this name too. */
export const NEW_TEAM_BOT_NAME = 'New team bot';

export interface SharedBotFacts {
  name: string;
  description: string;
  visibility?: BotVisibility | null;
  published?: boolean;
  isAccessGrantsOnly?: boolean;
}

export type BotPublishState = 'published' | 'unpublished' | 'hidden_in_setup';

/** Still as it was created, so nobody has set it up. */
export const isUntouchedNewTeamBot = ({
  name,
  description,
}: Pick<SharedBotFacts, 'name' | 'description'>): boolean =>
  name.trim() === NEW_TEAM_BOT_NAME && description.trim() === '';

/** Whether a team Bot is open only to those with a grant, and not to the whole team. */
export const isAccessGrantsOnlyBot = (bot: SharedBotFacts): boolean =>
  bot.visibility === 'team' && bot.isAccessGrantsOnly === true;

export function publishStateOf(bot: SharedBotFacts): BotPublishState {
  if (bot.visibility !== 'team') return 'published';
  if (bot.published === false && !isAccessGrantsOnlyBot(bot)) return 'unpublished';
  return isUntouchedNewTeamBot(bot) ? 'hidden_in_setup' : 'published';
}

export interface BotAccess {
  /** The whole team has access. */
  teamRowOn: boolean;
  creatorUserId: number | null;
  entries: readonly { principal: { kind: string; userId?: number } }[];
}

/** Whether anybody but its creator has access to the Bot. */
export const isAccessShared = ({ teamRowOn, creatorUserId, entries }: BotAccess): boolean =>
  teamRowOn ||
  entries.some(({ principal }) => principal.kind !== 'user' || principal.userId !== creatorUserId);
