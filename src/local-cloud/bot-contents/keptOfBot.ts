import type { HandlerContext } from '@connectrpc/connect';
import { callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import { keptWithOwner, requireBotFor } from '../sharing/botAccess.ts';
import { Refused } from '../world/refused.ts';

/** Saved data of a Bot, the same for all who use it. It is named by its own id or its record's. */
export function keptOfBot<T extends object>(
  context: HandlerContext,
  agentId: string,
  name: string,
  initial: (ownersId: string) => T,
): T {
  const account = callerOf(context);
  const bot = account.bots.find(agentId) ?? requireServerBot(account, agentId);
  return keptWithOwner(account, bot.id, name, initial);
}

/** What each user of a Bot has of their own with it. */
export function keptOfCaller<T extends object>(
  context: HandlerContext,
  agentId: string,
  name: string,
  initial: () => T,
): T {
  const account = callerOf(context);
  const bot = account.bots.find(agentId) ?? requireServerBot(account, agentId);
  return account.keep(`${name} of ${bot.id}`, initial);
}

/** Before a change to what all its users share. A Bot of one's own may also live in the box. */
export function requireManager(context: HandlerContext, agentId: string): void {
  const account = callerOf(context);
  const held = account.bots.find(agentId);
  if (!held || held.owner) requireBotFor(account, agentId, 'manage');
}

export function requireIn<Item>(list: readonly Item[], isWanted: (item: Item) => boolean): Item {
  const item = list.find(isWanted);
  if (item === undefined) throw new Refused('not-found', 'That is no longer there.');
  return item;
}

export function takeFrom<Item>(list: Item[], isWanted: (item: Item) => boolean): Item {
  const item = requireIn(list, isWanted);
  list.splice(list.indexOf(item), 1);
  return item;
}
