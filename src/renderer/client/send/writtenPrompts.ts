import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import type { DraftAttachment } from './drafts/composerDraft.ts';
import { createJournalStorage } from './journalStorage.ts';
import { promptRecordOf } from './sendArgs.ts';
import { createSendHolds, shareSendNews } from './sendNews.ts';
import { newSend, storedStateOf } from './sendState.ts';

const written = rpcObject({ accountSlot: nonEmptyText, agentId: nonEmptyText, prompt: text });

/** Connects a window that only writes prompts with the main one, which shows and sends them. */
export const shareWrittenPrompts = (onWritten: (prompt: WrittenNews) => void) =>
  openWindowChannel('written-prompts', written, onWritten);

export interface WrittenNews {
  accountSlot: string;
  agentId: string;
  prompt: string;
}

export interface WrittenPrompt extends WrittenNews {
  /** The same for each attempt to store it, so that it goes out once. */
  nonce: string;
  /** The user's own session with a teammate's Bot. */
  sessionId?: string | undefined;
  attachments: readonly DraftAttachment[];
  writtenAtMs: number;
}

/**
 * Stores prompts in their account's send journal. From then on they are as safe as any other: the main window takes
 * them up, at its next start too, or when the account is signed in again.
 */
export function createPromptWriter(registry: SliceRegistry) {
  const storage = createJournalStorage(registry);
  const channel = shareWrittenPrompts(() => {});
  const news = shareSendNews(() => {});
  return async ({ accountSlot, nonce, writtenAtMs, ...prompt }: WrittenPrompt): Promise<void> => {
    // Should the prompt be refused, its words come back in the Bot's own composer.
    const args = { ...prompt, draftSlotKey: prompt.agentId };
    const record = promptRecordOf(args, { nonce, createdAtMs: writtenAtMs });
    // Should this window end before it can tell of the prompt, the others look for it.
    const holds = createSendHolds(accountSlot);
    // An answer may have been lost. What is there may be under way by now, and mustn't begin anew.
    const isStored = () => storage.read(accountSlot, nonce).then(Boolean, () => false);
    const store = async () => {
      if (await isStored()) return;
      try {
        await storage.write(accountSlot, { ...record, ...storedStateOf(newSend(writtenAtMs)) });
      } catch (error) {
        if (!(await isStored())) throw error;
      }
    };
    holds.take(nonce);
    news.tell({ accountSlot, nonce, what: 'begun' });
    try {
      await store();
    } finally {
      holds.release(nonce);
    }
    channel.tell({ accountSlot, agentId: prompt.agentId, prompt: prompt.prompt });
  };
}
