import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createListenerSlot, type OAuthBrowser } from './oauthBrowser.ts';
import type { OAuthCallback } from './oauthCallback.ts';
import type { OnePasswordOAuthStateFile } from './stateFile.ts';

interface CallbackRouterDeps {
  states: OnePasswordOAuthStateFile;
  openOutside(url: string): Promise<void>;
  /** The scope of whoever is signed in. */
  accountScope(): AccountScope | undefined;
  /** Called when no login waits for the callback: the app may have been started by the link itself. */
  exchangeAlone(callback: OAuthCallback): void;
}

/** Only the account that began a login can use it. */
const entryOf = (state: string, scope: AccountScope) => `${state}:${scope}`;

/** Logins in the user's own browser, which comes back through a link to the app. Anybody can send such a link. */
export function createCallbackRouter({
  states,
  openOutside,
  accountScope,
  exchangeAlone,
}: CallbackRouterDeps) {
  const waiting = createListenerSlot<[OAuthCallback]>();
  const browser: OAuthBrowser = {
    open: ({ authorizeUrl }) => openOutside(authorizeUrl),
    onCallback: waiting.take,
  };
  return {
    browser,
    remember: (state: string, scope: AccountScope) => states.add(entryOf(state, scope)),
    deliver(callback: OAuthCallback): void {
      const scope = accountScope();
      if (scope === undefined || !states.take(entryOf(callback.state, scope))) return;
      if (!waiting.tell(callback)) exchangeAlone(callback);
    },
  };
}
