import { duplicateBot } from '../bots/creation.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { setGrants, sharingOf, WHOLE_TEAM } from './grants.ts';
import { beginCarryOver } from '../carry-over/carryOver.ts';

/** Makes the Bot a team Bot. Everybody in the team gets it once it is published. */
export function makeDraft(owner: CloudAccount, bot: Bot, teamId: number): void {
  const { grants } = sharingOf(owner, bot);
  owner.bots.edit(bot.id, { team: { id: teamId, publishedAtMs: null } });
  setGrants(owner, bot, [WHOLE_TEAM, ...grants]);
}

/** One offer makes one copy, however often it is taken. */
export function copyToTeam(
  owner: CloudAccount,
  source: Bot,
  to: { teamId: number; offerEntryId: string },
): Bot {
  const copy = duplicateBot(owner, source, { creationNonce: `${source.id}/${to.offerEntryId}` });
  if (copy.team) return copy;
  makeDraft(owner, copy, to.teamId);
  beginCarryOver(owner, { agentId: copy.id, sessionId: '' });
  return copy;
}
