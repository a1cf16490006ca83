import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';

/** A text that a composer is to begin with. */
export interface PendingSeed {
  seed: PromptContent;
  /** Text that the user has already written takes precedence over the seed. */
  yieldsToLiveText: boolean;
}

export function composerSeedOf(live: PromptContent, pending: PendingSeed | null | undefined) {
  const isLive = !pending || (pending.yieldsToLiveText && live.prompt.trim() !== '');
  const seed = isLive ? live : pending.seed;
  return { seed, hasContent: seed.prompt.trim() !== '' };
}
