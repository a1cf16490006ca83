import type { SiteWindow } from '../../../desktop-runtime/contract/siteWindows.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import { redactUrlQuery } from '../../../foundation/redactUrl.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createListenerSlot, type OAuthBrowser } from './oauthBrowser.ts';
import { type OAuthCallback, parseOAuthCallback } from './oauthCallback.ts';

interface OAuthWindowDeps {
  openWindow(): SiteWindow;
  clock: Clock;
  log(line: string): void;
}

/**
 * Logs in at 1Password in a small window of its own. The way back may come in two steps: first with a code, then with
 * a key after the "#" as well, which the page at that address puts there.
 */
export function createOAuthWindow({ openWindow, clock, log }: OAuthWindowDeps): OAuthBrowser {
  const grace = createDelayPolicy({ name: 'tamb-onepassword-oauth-keyless-callback', delayMs: 3000, clock });
  const callbacks = createListenerSlot<[OAuthCallback]>();
  const dismissals = createListenerSlot<[]>();
  let window: SiteWindow | null = null;
  let keyless: { callback: OAuthCallback; wait: Handle } | null = null;
  let isFinished = false;

  const finish = () => {
    isFinished = true;
    keyless?.wait.dispose();
  };
  const deliver = (callback: OAuthCallback) => {
    if (isFinished) return;
    finish();
    callbacks.tell(callback);
  };

  return {
    async open({ authorizeUrl, state }) {
      const redirectUri = URL.parse(authorizeUrl)?.searchParams.get('redirect_uri');
      invariant(redirectUri, 'authorize URL has no redirect_uri');
      /** True when the address has done its part, and needn't be loaded. */
      const take = (url: string): boolean => {
        const callback = parseOAuthCallback({ url, redirectUri });
        // Any page could lead to this address, but only 1Password knows the state.
        if (callback?.state !== state) return false;
        if (callback.integrationKey !== null || callback.code === null) {
          deliver(callback);
          return true;
        }
        keyless ??= {
          callback,
          wait: grace.arm(() => {
            log('onepassword: callback landed without a fragment (deadline_exceeded)');
            deliver(callback);
          }),
        };
        return false;
      };
      window = openWindow();
      window.page.judgeNavigation(({ url }) => !take(url));
      window.page.onNavigation(({ phase, url }) => {
        if (phase === 'committed' || phase === 'within-page') take(url);
      });
      let place = authorizeUrl;
      window.page.onNavigation(({ phase, url }) => {
        if (phase === 'committed') place = url;
      });
      window.onClosedByUser(() => {
        if (keyless) return deliver(keyless.callback);
        if (isFinished) return;
        // Says where people get stuck.
        log(`onepassword: window closed at ${redactUrlQuery(place) ?? 'no page'}`);
        dismissals.tell();
      });
      await window.page.load(authorizeUrl);
    },
    onCallback: callbacks.take,
    onDismissed: dismissals.take,
    close() {
      finish();
      window?.close();
    },
  };
}
