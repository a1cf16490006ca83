import type { SubmittedPrompt } from '../../../contracts/host/desktopMount.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';

export interface PromptHandOff {
  /** Resolves when the main window's page has stored the prompt. Until then it is still the panel's. */
  submit(prompt: Omit<SubmittedPrompt, 'id'>): Promise<void>;
  settle(id: string, end: 'stored' | 'failed'): void;
  /** Tells a page that has just begun to listen what it has missed. */
  repeat(): void;
}

export interface PromptHandOffDeps {
  /** Brings the prompt to the main window's page, if that listens. If not, it is opened, and asks for it. */
  bring(prompt: SubmittedPrompt): void;
  clock: Clock;
}

/** A page that has to be opened first takes some seconds on a slow computer. */
const PATIENCE_MS = 30_000;

class PromptNotStoredError extends Error {
  override name = 'PromptNotStoredError';
}

export function createPromptHandOff({ bring, clock }: PromptHandOffDeps): PromptHandOff {
  const waiting = new Map<string, { prompt: SubmittedPrompt; stored: PromiseWithResolvers<void> }>();
  const patience = createDeadlinePolicy({ name: 'desktop-mount-hand-off', timeoutMs: PATIENCE_MS, clock });
  /**
   * This prompt may have been stored although nobody said so. If it is submitted again, it keeps its id, and so isn't
   * sent twice.
   */
  let unconfirmed: SubmittedPrompt | null = null;

  const nameFor = (given: Omit<SubmittedPrompt, 'id'>) => {
    const { writtenAtMs } = given;
    const isAgain =
      unconfirmed && structuralEquals({ ...given, id: unconfirmed.id }, { ...unconfirmed, writtenAtMs });
    return isAgain ? unconfirmed!.id : crypto.randomUUID();
  };

  return {
    async submit(given) {
      const prompt = { ...given, id: nameFor(given) };
      const stored = Promise.withResolvers<void>();
      waiting.set(prompt.id, { prompt, stored });
      unconfirmed = prompt;
      bring(prompt);
      try {
        await patience.run(() => stored.promise);
        unconfirmed = null;
      } finally {
        waiting.delete(prompt.id);
      }
    },
    settle(id, end) {
      const { stored } = waiting.get(id) ?? {};
      if (end === 'stored') stored?.resolve();
      else stored?.reject(new PromptNotStoredError('the main window couldn’t store the prompt'));
    },
    repeat() {
      for (const { prompt } of waiting.values()) bring(prompt);
    },
  };
}
