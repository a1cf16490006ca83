import { createContext, use } from 'react';
import type { MarketplaceActions } from './actions/useMarketplaceActions.ts';
import type { MarketplaceTarget } from './model/targets.ts';
import type { MarketplaceData } from './useMarketplaceData.ts';

export interface Marketplace {
  data: MarketplaceData;
  actions: MarketplaceActions;
  /** The Bot that is open in the chat. */
  agentId: string | null;
  /** The user's own server that was just added. */
  addedName: string | null;
  /** The user has gone on from the pane that opened first, and may come back to it. */
  hasGoneOn: boolean;
  open(target: MarketplaceTarget): void;
}

export const MarketplaceContext = createContext<Marketplace | null>(null);

export function useMarketplace(): Marketplace {
  const marketplace = use(MarketplaceContext);
  if (!marketplace) throw new TypeError('useMarketplace must be used within the marketplace');
  return marketplace;
}
