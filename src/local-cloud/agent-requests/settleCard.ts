import { isDeepStrictEqual } from 'node:util';
import type { Conversation } from '../conversations/conversations.ts';
import { textOf } from '../serving/loopback.ts';
import { type Entry, partOf } from '../world/transcript.ts';

/** The entry by which a Bot asks for something. */
export interface Card {
  agentId: string;
  sessionId: string;
  entryId: string;
}

export interface CardAnswer {
  isOpen(entry: Entry): boolean;
  /** The fields of the settled entry. */
  settled(entry: Entry): Record<string, unknown>;
  /** What the waiting script is told. */
  answer: string;
}

/** "known": this very answer came before. "closed": the card waits for none any more. */
export type CardOutcome = 'settled' | 'known' | 'closed';

const TURN_IS_LOST =
  'I’ve been restarted since I asked that, so your answer has no effect. Send me the same word again.';

/** Settles a card and lets its turn go on, if one still waits. */
export function settleCard(
  { agentId, sessionId, entryId }: Card,
  how: CardAnswer,
  { account, turns }: Conversation,
): CardOutcome {
  const transcript = account.transcript(agentId, sessionId);
  const entry = transcript.find(entryId);
  if (!entry) return 'closed';
  const fields = how.settled(entry);
  if (!how.isOpen(entry)) return isDeepStrictEqual({ ...entry, ...fields }, entry) ? 'known' : 'closed';
  transcript.update(entryId, fields);
  const isTold = turns.answer(entryId, how.answer);
  // The turn would take this back itself, but a card from before the cloud was started has none.
  if (!isTold && account.bots.find(agentId)?.awaited?.entryId === entryId)
    account.bots.change(agentId, { awaited: null });
  // Queued, so that it follows the answer in the conversation.
  if (!isTold && turns.askedBeforeStart(entryId))
    queueMicrotask(() =>
      partOf(transcript, textOf(entry.taskId)).append({
        kind: 'send-message',
        message: { type: 'text', content: TURN_IS_LOST },
      }),
    );
  return 'settled';
}

export const messageOf = (entry: Entry) => (entry.message ?? {}) as Record<string, unknown>;
