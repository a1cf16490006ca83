import type { HandlerContext } from '@connectrpc/connect';
import { cardListOf } from '../../card-formats/entryCards.ts';
import { callerOf } from '../backend/methods.ts';

export interface CardAddress {
  agentId: string;
  sessionId: string;
  entryId: string;
  cardIndex: number;
}

/** The caller's card that a lookup names. */
export function cardAt({ agentId, sessionId, entryId, cardIndex }: CardAddress, context: HandlerContext) {
  const account = callerOf(context);
  const entry = account.transcript(account.bots.require(agentId).id, sessionId).find(entryId);
  return entry && cardListOf(entry)?.items[cardIndex]?.card;
}
