import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, type RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import type { SliceRead, SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { DraftContent } from './drafts/composerDraft.ts';
import { storedAttachment } from './drafts/storedDraft.ts';
import { createJournalStorage } from './journalStorage.ts';

export interface QuickChatDraft extends Pick<DraftContent, 'prompt' | 'attachments'> {
  /** The prompt will go out under it. */
  nonce: string;
}

const leftPrompt: RpcValidator<QuickChatDraft> = rpcObject({
  prompt: text,
  attachments: rpcArray(storedAttachment),
  nonce: nonEmptyText,
});

function parse(read: SliceRead): QuickChatDraft | null {
  if (read.kind !== 'envelope') return null;
  const { value } = read.envelope;
  // Earlier versions kept only the words.
  const left = typeof value === 'string' ? { prompt: value, attachments: [], nonce: 'unsent' } : value;
  const checked = leftPrompt.check(left, []);
  read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
  return checked.ok ? checked.value : null;
}

/**
 * What each account's user has written in Quick Chat and not sent, also after a restart. A prompt is first in here, then
 * in the send journal too, and then only there. Should its window end in between, whoever takes the prompt up removes
 * it here before anything else, so that it never comes back once it was sent.
 */
export function openQuickChatDrafts(registry: SliceRegistry) {
  const slice = registry.register('quick-chat-words');
  const journal = createJournalStorage(registry);
  return {
    async read(accountSlot: string): Promise<QuickChatDraft | null> {
      const left = parse(await slice.read(accountSlot));
      if (!left || (await journal.read(accountSlot, left.nonce))) return null;
      // It may have gone out since the first look.
      return parse(await slice.read(accountSlot));
    },
    write: (accountSlot: string, left: QuickChatDraft | null) => slice.update(accountSlot, () => left),
    /** The send journal has this prompt. */
    drop: (accountSlot: string, nonce: string) =>
      slice.update(accountSlot, (now) => (parse(now)?.nonce === nonce ? null : undefined)),
  };
}

export type QuickChatDrafts = ReturnType<typeof openQuickChatDrafts>;
