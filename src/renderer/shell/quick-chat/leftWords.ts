import { type Dispatch, type RefObject, type SetStateAction, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import type { SliceRegistry } from '../../client/persistence/sliceRegistry.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** What each account's user has written and not sent, also after a restart. */
export interface LeftWords {
  read(accountSlot: string): Promise<string>;
  write(accountSlot: string, prompt: string): Promise<void>;
}

export function openLeftWords(registry: SliceRegistry): LeftWords {
  const slice = registry.register('quick-chat-words');
  return {
    async read(accountSlot) {
      const read = await slice.readOrAbsent(accountSlot);
      if (read.kind !== 'envelope') return '';
      const checked = text.check(read.envelope.value, []);
      read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
      return checked.ok ? checked.value : '';
    },
    write: (accountSlot, prompt) =>
      prompt === '' ? slice.clear(accountSlot) : slice.write(accountSlot, prompt),
  };
}

/** As often as a composer stores its draft. */
const typingPause = createDelayPolicy({ name: 'quick-chat-typing', delayMs: 400 });

interface LeftWordsInput {
  words: LeftWords;
  field: RefObject<HTMLTextAreaElement | null>;
  setPrompt: Dispatch<SetStateAction<string>>;
  /** Another account comes, or nobody is signed in any more. */
  onAccountLeft(): void;
}

export function useLeftWords({ words, field, setPrompt, onAccountLeft }: LeftWordsInput) {
  const left = useRef({ accountSlot: null as string | null, prompt: '' });
  const typing = useRef<Handle>(null);
  const write = (accountSlot: string, prompt: string) =>
    reportOutcome('quick-chat', words.write(accountSlot, prompt));
  /** Stores what stands in the field. */
  const leave = () => {
    typing.current?.dispose();
    typing.current = null;
    const { accountSlot, prompt: before } = left.current;
    const prompt = field.current?.value ?? '';
    if (prompt === before) return;
    left.current.prompt = prompt;
    if (accountSlot !== null) write(accountSlot, prompt);
  };
  return {
    leave,
    noteTyping() {
      typing.current ??= typingPause.arm(leave);
    },
    /** Puts this account's words in the place of another's, and none for nobody. Whoever has begun to type goes on. */
    async bring(accountSlot: string | null) {
      const { accountSlot: owner, prompt: before } = left.current;
      if (accountSlot === owner) return;
      left.current.accountSlot = accountSlot;
      if (owner !== null) onAccountLeft();
      else if (accountSlot !== null && before !== '') return write(accountSlot, before);
      const kept = accountSlot === null ? '' : await words.read(accountSlot);
      if (left.current.prompt !== before || field.current?.value !== before) return;
      left.current.prompt = kept;
      flushSync(() => setPrompt(kept));
      field.current.select();
    },
  };
}
