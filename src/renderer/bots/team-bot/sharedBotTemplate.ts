import type { BotPlugin } from '../../../contracts/host/botContents.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import { botShareLinkOf } from '../../../foundation/model/links/referenceLinks.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { shareAudienceOf } from '../../client/team/teamBotRules.ts';

/** A shared Bot as if it were a template of itself. `listing`: its plugins, once they are known. */
export function sharedBotTemplateOf(bot: AgentRow, listing?: readonly BotPlugin[]): BotTemplate {
  const isPublished = shareAudienceOf(bot) === 'shared';
  return {
    shareId: bot.id,
    sourceAgentId: bot.id,
    name: bot.name,
    description: bot.description,
    ...(bot.title && { title: bot.title }),
    avatarShape: bot.avatarShape ?? '',
    avatarColor: bot.avatarColor ?? '',
    // The link leads nowhere until the Bot is published.
    shareUrl: isPublished ? botShareLinkOf(bot.id) : '',
    active: true,
    published: isPublished,
    ...(listing && {
      plugins: listing
        // Plugins marked `isBotSkills` hold nothing but the Bot's skills.
        .filter(({ isBotSkills }) => !isBotSkills)
        .map(({ pluginId, name, displayName, description }) => ({
          pluginId,
          name: displayName.trim() || name,
          description,
        })),
      skills: listing
        .flatMap(({ skills }) => skills)
        .map(({ name, description, content }) => ({ name, description, content: content ?? '' })),
    }),
  };
}
