import type { HandlerContext } from '@connectrpc/connect';
import { callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import { Refused } from '../world/refused.ts';

/** Saved data of one of the caller's Bots, which is named by its own id or its record's. */
export function keptOfBot<T extends object>(
  context: HandlerContext,
  agentId: string,
  name: string,
  initial: () => T,
): T {
  const account = callerOf(context);
  const bot = account.bots.find(agentId) ?? requireServerBot(account, agentId);
  return account.keep(`${name} of ${bot.id}`, initial);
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
