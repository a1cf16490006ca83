import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { OAuthCallback } from './oauthCallback.ts';

/** Where the user logs in at 1Password. */
export interface OAuthBrowser {
  /** Fails when the page can't be opened. */
  open(login: { authorizeUrl: string; state: string }): Promise<void>;
  /** One listener at a time. */
  onCallback(fn: (callback: OAuthCallback) => void): Stop;
  /** The user has closed the page. Only a window of our own can tell. */
  onDismissed?(fn: () => void): Stop;
  close?(): void;
}

/** Holds a single listener. A new one takes the last one's place. */
export function createListenerSlot<Args extends unknown[]>() {
  let holder: ((...args: Args) => void) | null = null;
  return {
    take(fn: (...args: Args) => void): Stop {
      holder = fn;
      return () => {
        if (holder === fn) holder = null;
      };
    },
    /** False when nobody listens. */
    tell(...args: Args): boolean {
      const hearer = holder;
      hearer?.(...args);
      return hearer !== null;
    },
  };
}
