import type { Texts } from '../../../foundation/messages/texts.ts';
import { publishStateOf } from '../../../foundation/model/bots/botSharing.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { text } from './messages.ts';

const stateTexts = { unpublished: text.draft, hidden_in_setup: text.inSetup, published: text.published };

export function teamBotChipText(say: Texts['say'], bot: AgentRow, isDetailsPanelOn: boolean): string {
  if (isDetailsPanelOn) return say(text.belongsToTeam);
  const isOwn = bot.viewerIsOwner !== false;
  // The publish state is the owner's business, and decides nothing where access depends on grants alone.
  if (isOwn && !bot.isAccessGrantsOnly) return say(stateTexts[publishStateOf(bot)]);
  const ownerName = isOwn ? undefined : bot.ownerDisplayName?.trim();
  return ownerName ? say(text.byOwner, { ownerName }) : say(text.teamBot);
}
