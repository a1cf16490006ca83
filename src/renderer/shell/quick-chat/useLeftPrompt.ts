import { type Dispatch, type RefObject, type SetStateAction, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { Handle } from '../../../foundation/clock.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { QuickChatDraft, QuickChatDrafts } from '../../client/send/quickChatDrafts.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { StagedFiles } from './useStagedFiles.ts';

/** As often as a composer stores its draft. */
const typingPause = createDelayPolicy({ name: 'quick-chat-typing', delayMs: 400 });

type Content = Omit<QuickChatDraft, 'nonce'>;

const nothing: Content = { prompt: '', attachments: [] };
const isNothing = ({ prompt, attachments }: Content) => prompt === '' && attachments.length === 0;

interface LeftPromptInput {
  left: Pick<QuickChatDrafts, 'read' | 'write'>;
  field: RefObject<HTMLTextAreaElement | null>;
  files: StagedFiles;
  setPrompt: Dispatch<SetStateAction<string>>;
  /** Another account comes, or nobody is signed in any more. */
  onAccountLeft(): void;
}

/** Stores the prompt that is in the window, and brings it back. */
export function useLeftPrompt({ left, field, files, setPrompt, onAccountLeft }: LeftPromptInput) {
  const kept = useRef({ accountSlot: null as string | null, content: nothing, nonce: '' });
  const storing = useRef<Promise<void>>(Promise.resolve());
  const typing = useRef<Handle>(null);
  const contentNow = (): Content => ({ prompt: field.current?.value ?? '', attachments: files.toSend() });

  const store = (accountSlot: string, prompt: QuickChatDraft | null) => {
    // If this fails, the prompt can still be sent.
    storing.current = left
      .write(accountSlot, prompt)
      .catch((error: unknown) => captureError(error, { area: 'quick-chat', level: 'warning' }));
  };
  /** Resolves once this is stored, with the nonce under which it goes out. Another prompt has another one. */
  const keep = async (content: Content): Promise<string> => {
    typing.current?.dispose();
    typing.current = null;
    const { accountSlot, content: before } = kept.current;
    if (!structuralEquals(content, before)) {
      kept.current = { accountSlot, content, nonce: crypto.randomUUID() };
      if (accountSlot !== null)
        store(accountSlot, isNothing(content) ? null : { ...content, nonce: kept.current.nonce });
    }
    const { nonce } = kept.current;
    await storing.current;
    return nonce;
  };
  const leave = () => void keep(contentNow());

  return {
    keep,
    leave,
    noteTyping() {
      typing.current ??= typingPause.arm(leave);
    },
    /**
     * Replaces another account's prompt with this one's, or with none if nobody is signed in. What the user has begun
     * to type stays.
     */
    async bring(accountSlot: string | null) {
      const { accountSlot: owner, content: before } = kept.current;
      if (accountSlot === owner) return;
      kept.current = { accountSlot, content: nothing, nonce: '' };
      if (owner !== null) {
        onAccountLeft();
        files.giveUp();
        if (field.current?.value === before.prompt) flushSync(() => setPrompt(''));
      }
      if (!isNothing(contentNow())) return owner === null ? leave() : undefined;
      if (accountSlot === null) return;
      const own = await left.read(accountSlot).catch((error: unknown) => {
        // The next call reads it again.
        if (kept.current.accountSlot === accountSlot) kept.current.accountSlot = null;
        throw error;
      });
      if (!own || kept.current.accountSlot !== accountSlot || !isNothing(contentNow())) return;
      const { nonce, ...content } = own;
      kept.current = { accountSlot, content, nonce };
      flushSync(() => setPrompt(content.prompt));
      files.bringBack(content.attachments);
      field.current?.select();
    },
  };
}
