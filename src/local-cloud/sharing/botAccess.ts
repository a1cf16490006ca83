import { requireServerBot } from '../bots/botRecord.ts';
import type { CloudAccount, WorkChannel } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { type OwnedBot, reachOf, userOf } from './grants.ts';

type Need = 'use' | 'manage' | 'own';

/** The Bot behind this one: the Bot itself, or the one that it stands in for. */
export function originalOf(account: CloudAccount, held: Bot): OwnedBot | undefined {
  if (!held.owner) return { owner: account, bot: held };
  const owner = userOf(account, held.owner.userId);
  const bot = owner?.bots.find(held.owner.botId);
  return owner && bot && { owner, bot };
}

/** Tells all users of a Bot that something about it has changed. */
export function tellUsersOf({ owner, bot }: OwnedBot, channel: WorkChannel): void {
  for (const user of owner.allAccounts())
    for (const held of user.bots.all())
      if (originalOf(user, held)?.bot === bot) user.changes.tell({ kind: 'work', agentId: held.id, channel });
}

/** The one check of what a caller may do with a Bot on the server. Gives the owner's account and Bot. */
export function requireBotFor(caller: CloudAccount, agentId: string, need: Need): OwnedBot {
  const original = originalOf(caller, requireServerBot(caller, agentId));
  if (original?.owner === caller) return original;
  const reach = original && reachOf(caller, original.owner, original.bot);
  if (!reach) throw new Refused('not-found', `The server has no Bot ${agentId}.`, 'agent/not-found');
  const { name } = original.bot;
  if (need === 'own') throw new Refused('forbidden', `Only the owner of ${name} may do that.`);
  if (need === 'manage' && !reach.canManage)
    throw new Refused('forbidden', `Only those who manage ${name} may do that.`);
  return original;
}

/** The same for a call that may also name one of the caller's Bots in the box. */
export function requireAnyBotFor(caller: CloudAccount, agentId: string, need: Need): OwnedBot {
  const held = caller.bots.require(agentId);
  return held.owner ? requireBotFor(caller, agentId, need) : { owner: caller, bot: held };
}

/** Saved data of a Bot, shared by all who use it. `initial` gets the Bot's id in its owner's account. */
export function savedWithOwner<T extends object>(
  account: CloudAccount,
  botId: string,
  name: string,
  initial: (botId: string) => T,
): T {
  const held = account.bots.find(botId);
  const { owner = account, bot } = (held && originalOf(account, held)) ?? {};
  const id = bot?.id ?? botId;
  return owner.keep(`${name} of ${id}`, () => initial(id));
}
