import type { SynthesizedSpeech } from '../../../../contracts/host/methods/speech.ts';
import { createByteBudgetLru } from '../../../../foundation/byteBudgetLru.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';

const BUDGET_BYTES = 48 * 1024 * 1024;

/** Each text is spoken once in each voice, however often it is played and whoever asked first. */
export interface SpokenClips {
  get(text: string, voiceId: string | null): Promise<SynthesizedSpeech>;
  has(text: string, voiceId: string | null): 'no' | 'coming' | 'yes';
  clear(): void;
}

export function createSpokenClips(desktop: Pick<DesktopClient, 'synthesizeSpeech'>): SpokenClips {
  const spoken = createByteBudgetLru<SynthesizedSpeech>(
    BUDGET_BYTES,
    ({ audioBase64 }) => audioBase64.length,
  );
  let coming = new Map<string, Promise<SynthesizedSpeech>>();
  const keyOf = (text: string, voiceId: string | null) => `${voiceId ?? ''}\n${text}`;
  return {
    get(text, voiceId) {
      const key = keyOf(text, voiceId);
      const known = spoken.get(key);
      if (known) return Promise.resolve(known);
      const awaited = coming.get(key);
      if (awaited) return awaited;
      const asked = coming;
      const clip = desktop.synthesizeSpeech({ text, ...(voiceId && { voiceId }) }).then(
        (speech) => {
          // Nothing is kept of an account that has left.
          if (asked === coming) spoken.set(key, speech);
          asked.delete(key);
          return speech;
        },
        (error: unknown) => {
          asked.delete(key);
          throw error;
        },
      );
      coming.set(key, clip);
      return clip;
    },
    has(text, voiceId) {
      const key = keyOf(text, voiceId);
      if (spoken.get(key)) return 'yes';
      return coming.has(key) ? 'coming' : 'no';
    },
    clear() {
      spoken.clear();
      coming = new Map();
    },
  };
}
