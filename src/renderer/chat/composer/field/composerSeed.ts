import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';

/** A text that a composer is to begin with. */
export interface PendingSeed {
  seed: PromptContent;
  /** What the user has written already goes before it. */
  yieldsToLiveText: boolean;
}

export function composerSeedOf(live: PromptContent, pending: PendingSeed | null | undefined) {
  const isLive = !pending || (pending.yieldsToLiveText && live.prompt.trim() !== '');
  const seed = isLive ? live : pending.seed;
  return { seed, hasContent: seed.prompt.trim() !== '' };
}
