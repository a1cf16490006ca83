import type { RecipeSkill } from '../../../foundation/model/bots/botRecipe.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { shareAudienceOf } from '../../client/team/teamBotTests.ts';

/** A shared Bot in the form that the dialog of a template shows. */
// LATER(connectors): its plugins, and the stored credentials of its server.
export const sharedBotTemplateOf = (
  bot: AgentRow,
  { name, shareUrl, skills }: { name: string; shareUrl: string; skills: RecipeSkill[] | undefined },
): BotTemplate => ({
  shareId: bot.id,
  sourceAgentId: bot.id,
  name,
  description: bot.description,
  ...(bot.title && { title: bot.title }),
  avatarShape: bot.avatarShape ?? '',
  avatarColor: bot.avatarColor ?? '',
  shareUrl,
  active: true,
  published: shareAudienceOf(bot) === 'shared',
  ...(skills && { skills }),
});
