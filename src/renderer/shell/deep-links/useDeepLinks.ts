import { useEffect, useEffectEvent } from 'react';
import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import type { ShellActions } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { LinkContext } from './linkContext.ts';
import { markUnasked } from './unaskedLinks.ts';

export const followDeepLink = (link: AppLink, context: LinkContext): void =>
  reportOutcome(
    'deep-link',
    import('./routeDeepLink.ts').then(({ routeDeepLink }) => routeDeepLink(link, context)),
  );

/**
 * The host keeps the system's links until the window is ready for them, so one that comes before the sign-in, or while
 * a screen covers the app, opens after it.
 */
export function useDeepLinks(openDeepLink: ShellActions['openDeepLink'], isReady: boolean): void {
  const { desktop, desktopWindow, orvoBotMessagingPrompt } = useClient();
  const onLink = useEffectEvent((link: AppLink) => {
    orvoBotMessagingPrompt.noteLaunchTaken();
    openDeepLink?.(link, { isFromOutside: true });
  });
  useEffect(() => desktopWindow.subscribeDeepLink((link) => onLink(link)), [desktopWindow]);
  useEffect(() => {
    if (!isReady) return undefined;
    const stop = desktop.subscribe({ 'deep-link': (link) => onLink(markUnasked(link)) });
    reportOutcome('deep-link', desktop.markDeepLinksReady({ isReady: true }));
    return () => {
      stop();
      reportOutcome('deep-link', desktop.markDeepLinksReady({ isReady: false }));
    };
  }, [desktop, isReady]);
}
