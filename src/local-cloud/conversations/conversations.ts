import type { Clock } from '../../foundation/clock.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { createTurns, type Turns } from '../scripted-bot/turns.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Entry } from '../world/transcript.ts';

/** An account together with the turns that its Bots take. */
export interface Conversation {
  account: CloudAccount;
  turns: Turns;
}

export interface Conversations {
  of(account: CloudAccount): Conversation;
  interruptAll(): Promise<void>;
}

export function createConversations(deps: {
  scriptFor: (prompt: string) => Script;
  clock: Clock;
}): Conversations {
  const conversations = new Map<CloudAccount, Conversation>();
  return {
    of(account) {
      const conversation = conversations.get(account) ?? {
        account,
        turns: createTurns({ ...deps, account }),
      };
      conversations.set(account, conversation);
      return conversation;
    },
    async interruptAll() {
      for (const { turns } of conversations.values()) await turns.interruptAll();
    },
  };
}

/** Ends the running turn and empties the thread. */
export function startFresh({ account, turns }: Conversation, agentId: string, sessionId: string): void {
  account.bots.require(agentId);
  turns.interrupt(agentId, sessionId);
  account.transcript(agentId, sessionId).clear();
  noteShortened(account, agentId, sessionId);
}

/** Takes back the last prompt without an answer and all that followed it there, in the main chat or its thread. */
export function rollBack({ account, turns }: Conversation, agentId: string, sessionId: string): void {
  account.bots.require(agentId);
  turns.interrupt(agentId, sessionId);
  const transcript = account.transcript(agentId, sessionId);
  const entries = transcript.record.rows.map((row) => row.entry);
  const isAnswered = ({ taskId }: Entry, at: number) =>
    entries.some((entry, place) => place > at && entry.kind === 'send-message' && entry.taskId === taskId);
  const from = entries.findLastIndex(
    (entry, at) => entry.kind === 'message' && entry.role === 'user' && !isAnswered(entry, at),
  );
  const taken = entries.slice(from).filter(({ taskId }) => taskId === entries[from]?.taskId);
  for (const { id } of taken.reverse()) if (from >= 0) transcript.remove(id);
  noteShortened(account, agentId, sessionId);
}

/** The roster mustn't go on quoting a message that is gone. */
function noteShortened(account: CloudAccount, agentId: string, sessionId: string): void {
  const transcript = account.transcript(agentId);
  if (transcript !== account.transcript(agentId, sessionId)) return;
  const isQuoteGone = !transcript.find(account.bots.find(agentId)?.lastMessageId ?? '');
  account.bots.change(agentId, {
    newestEntryId: transcript.record.rows.at(-1)?.entry.id ?? null,
    ...(isQuoteGone && { lastMessageId: null, lastMessagePreview: '' }),
  });
}
