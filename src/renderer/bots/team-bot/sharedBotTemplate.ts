import type { RecipePlugin, RecipeSkill } from '../../../foundation/model/bots/botRecipe.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { shareAudienceOf } from '../../client/team/teamBotTests.ts';

interface SharedContents {
  name: string;
  shareUrl: string;
  skills: RecipeSkill[] | undefined;
  plugins: RecipePlugin[] | undefined;
}

/** A shared Bot in the form that the dialog of a template shows. */
// LATER(team-bot-pages): the stored credentials of its server.
export const sharedBotTemplateOf = (
  bot: AgentRow,
  { name, shareUrl, skills, plugins }: SharedContents,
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
  ...(plugins && { plugins }),
});
