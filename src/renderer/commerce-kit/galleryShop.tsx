import { type ReactNode, useEffect, useState } from 'react';
import type { PrepaidClient } from '../client/credits/prepaid.ts';
import { createCommerceClient } from './client/commerceClient.ts';
import { CommerceProvider } from './CommerceProvider.tsx';
import { CommerceRoot } from './CommerceRoot.tsx';
import { createMemoryEdge } from './wallet/memoryEdge.ts';
import { createPrepaidClient } from './wallet/prepaidClient.ts';
import { createQuavCommerceEdge } from './wallet/serviceEdge.ts';

/** Where pages reach the partner of a local cloud. */
const PARTNER = 'https://tamb-billing.tamb.invalid';
const LOCALE = 'en-GB';
const market = { product: 'bots', country: 'GB', platform: 'STRIPE' };

/** The local cloud's partner, and a customer of it who has nothing to do with any account. */
export function GalleryShop(props: { visitor: string; theme: 'dark' | 'light'; children: ReactNode }) {
  const { visitor, theme, children } = props;
  const [{ wallet, client }] = useState(
    (): { wallet: PrepaidClient; client: ReturnType<typeof createCommerceClient> } => ({
      wallet: createPrepaidClient({ edge: createMemoryEdge().edge }),
      client: createCommerceClient({
        edge: createQuavCommerceEdge({ baseUrl: PARTNER, getBearer: async () => `gallery-${visitor}` }),
        market,
      }),
    }),
  );
  useEffect(() => client.dispose, [client]);
  return (
    <CommerceRoot prepaidClient={wallet} themeType={theme} locale={LOCALE} onOpenUrl={() => {}}>
      <CommerceProvider client={client} locale={LOCALE}>
        {children}
      </CommerceProvider>
    </CommerceRoot>
  );
}
