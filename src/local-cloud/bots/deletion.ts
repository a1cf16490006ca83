import type { Conversation } from '../conversations/conversations.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { removeFromSidebar, settingsOf } from '../world/settings.ts';
import { removeTrays } from '../world/trays.ts';
import { leaveGroups } from './groups.ts';

/** Nothing of the Bot stays behind: no turn, conversation, pin or seat in a group chat. */
export function deleteBot({ account, turns }: Conversation, bot: Bot): void {
  if (settingsOf(account).mainAgentId === bot.id)
    throw new Refused('forbidden', 'Choose another main Bot before you delete this one.', 'agent/is-main');
  turns.endAllOf(bot.id);
  leaveGroups(account, bot);
  removeFromSidebar(account, bot.id);
  removeTrays(account, (tray) => tray.agentId === bot.id);
  account.dropTranscripts(bot.id);
  account.bots.remove(bot.id);
}
