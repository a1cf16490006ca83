import type { McpStore } from './mcpStore.ts';

/**
 * Resolves once the user is no longer asked for privacy mode. If they have turned it on, the sign-in is under way in
 * the browser by then.
 */
export function untilPrivacyAnswered({ privacyPrompt }: Pick<McpStore, 'privacyPrompt'>): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = () => {
    if (privacyPrompt.get() === null) resolve();
  };
  const stop = privacyPrompt.subscribe(look);
  look();
  return promise.finally(stop);
}
