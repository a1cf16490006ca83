import { createContext, type MouseEvent, type ReactNode, Suspense, use, useEffect, useMemo } from 'react';
import type { PrepaidClient } from '../client/credits/prepaid.ts';
import { createPrepaidOnlyCommerceClient } from './client/prepaidOnlyEdge.ts';
import { CommerceProvider, type CommerceToast } from './CommerceProvider.tsx';
import { MIVREN_COMMERCE_STYLESHEET } from './stylesheet.ts';

const PrepaidClientContext = createContext<PrepaidClient | null>(null);

const PrepaidClientProvider = ({ client, children }: { client: PrepaidClient; children: ReactNode }) => (
  <PrepaidClientContext value={client}>{children}</PrepaidClientContext>
);

export function usePrepaidClient(): { client: PrepaidClient } {
  const client = use(PrepaidClientContext);
  if (!client) throw new Error('usePrepaidClient requires a <CommerceRoot> ancestor');
  return { client };
}

/** Roots may be nested, and portals pass their events on. This makes a link open only once. */
const handled = new WeakSet<Event>();

export interface CommerceRootProps {
  prepaidClient: PrepaidClient;
  themeType: 'light' | 'dark';
  skin?: string;
  locale?: string;
  /** Links leave the page through the app. */
  onOpenUrl(url: string): void;
  onToast?: (toast: CommerceToast) => void;
  className?: string;
  children: ReactNode;
}

/** Everything that the kit shows is inside one of these. */
export function CommerceRoot(props: CommerceRootProps): ReactNode {
  const { prepaidClient, themeType, skin, locale = 'en', onOpenUrl, onToast, className, children } = props;
  // Bound to the wallet, so that no card of one account ends up in another's.
  const client = useMemo(
    () => createPrepaidOnlyCommerceClient(prepaidClient.paymentMethods),
    [prepaidClient],
  );
  useEffect(() => {
    client.mount();
    return client.dispose;
  }, [client]);
  const takeLink = (event: MouseEvent) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    const url = link?.getAttribute('href');
    if (!url) return;
    event.preventDefault();
    if (handled.has(event.nativeEvent)) return;
    handled.add(event.nativeEvent);
    if (event.type === 'click' || event.button === 1) onOpenUrl(url);
  };
  return (
    <>
      <style href="mivren-commerce" precedence="mivren-commerce">
        {MIVREN_COMMERCE_STYLESHEET}
      </style>
      <div
        className={className ? `mivren-commerce ${className}` : 'mivren-commerce'}
        data-skin={skin}
        data-theme={themeType}
        onClickCapture={takeLink}
        onAuxClickCapture={takeLink}
      >
        <CommerceProvider client={client} locale={locale} {...(onToast && { onToast })}>
          <PrepaidClientProvider client={prepaidClient}>
            <Suspense>{children}</Suspense>
          </PrepaidClientProvider>
        </CommerceProvider>
      </div>
    </>
  );
}
