import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { canManageBot, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { text } from './messages.ts';
import type { TeamBotShareSummary } from './shareSummary.ts';

function leadOf(bot: AgentRow): MessageId {
  if (shareAudienceOf(bot) === 'private') return bot.viewerIsOwner ? text.leadYours : text.leadUnpublished;
  if (bot.viewerIsOwner) return text.leadShared;
  if (canManageBot(bot)) return text.leadManaged;
  return bot.ownerDisplayName?.trim() ? text.leadOwner : text.leadTeam;
}

/** What the Bot brings, and what that is good for. */
function pairOf({ skills, files, plugins, secrets }: TeamBotShareSummary): readonly [MessageId, MessageId] {
  if (skills > 0 && plugins > 0) return [text.bringsBoth, text.askBoth];
  if (skills > 0) return [text.bringsSkills, text.askSkills];
  if (plugins > 0) return [text.bringsPlugins, text.askPlugins];
  if (files > 0) return [text.bringsFiles, text.askFiles];
  if (secrets > 0) return [text.bringsSecrets, text.askSecrets];
  return [text.bringsNothing, text.askNothing];
}

/** Stands in for the description of a Bot that nobody has described. */
export function teamBotLineOf(
  { say, locale }: Pick<Texts, 'say' | 'locale'>,
  bot: AgentRow,
  summary: TeamBotShareSummary,
): string {
  const names = { name: bot.name, owner: bot.ownerDisplayName?.trim() ?? '' };
  return joinPhrasePieces(
    locale,
    [leadOf(bot), ...pairOf(summary)].map((piece) => say(piece, names)),
  );
}
