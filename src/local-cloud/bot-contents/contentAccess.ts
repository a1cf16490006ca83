import type { HandlerContext } from '@connectrpc/connect';
import { callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import { savedWithOwner, originalOf, requireBotFor, tellUsersOf } from '../sharing/botAccess.ts';
import type { CloudAccount, WorkChannel } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

/** A call names a Bot by its own id or its record's. */
export const botIdOf = (account: CloudAccount, agentId: string) =>
  (account.bots.find(agentId) ?? requireServerBot(account, agentId)).id;

/** Saved data of a Bot, the same for all who use it. */
export function savedForBot<T extends object>(
  context: HandlerContext,
  agentId: string,
  name: string,
  initial: (ownersId: string) => T,
): T {
  const account = callerOf(context);
  return savedWithOwner(account, botIdOf(account, agentId), name, initial);
}

/** To be called after a change to what all users of a Bot share. */
export function tellUsers(context: HandlerContext, agentId: string, channel: WorkChannel): void {
  const account = callerOf(context);
  const original = originalOf(account, account.bots.require(botIdOf(account, agentId)));
  if (original) tellUsersOf(original, channel);
}

/** What each user of a Bot has of their own with it. */
export function savedForCaller<T extends object>(
  context: HandlerContext,
  agentId: string,
  name: string,
  initial: () => T,
): T {
  const account = callerOf(context);
  return account.keep(`${name} of ${botIdOf(account, agentId)}`, initial);
}

/** To be called before a change to what all users of a Bot share. A Bot of one's own may also live in the box. */
export function requireManager(context: HandlerContext, agentId: string): void {
  const account = callerOf(context);
  const held = account.bots.find(agentId);
  if (!held || held.owner) requireBotFor(account, agentId, 'manage');
}

export function mayManage(context: HandlerContext, agentId: string): boolean {
  try {
    requireManager(context, agentId);
    return true;
  } catch (error) {
    if (error instanceof Refused) return false;
    throw error;
  }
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
