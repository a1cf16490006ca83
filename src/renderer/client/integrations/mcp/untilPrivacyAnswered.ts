import type { McpStore } from './mcpStore.ts';

/** Resolves once nobody is asked for privacy mode any more. Whoever has turned it on signs in in the browser by then. */
export function untilPrivacyAnswered({ privacyPrompt }: Pick<McpStore, 'privacyPrompt'>): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = () => {
    if (privacyPrompt.get() === null) resolve();
  };
  const stop = privacyPrompt.subscribe(look);
  look();
  return promise.finally(stop);
}
