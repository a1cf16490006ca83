import { useState } from 'react';
import type { Exchange } from './exchangeEntries.ts';

/** The exchange that lies over a chat. It closes when the user goes to another. */
export function useOpenExchange(agentId: string): [Exchange | null, (exchange: Exchange | null) => void] {
  const [exchange, setExchange] = useState<Exchange | null>(null);
  const [openedIn, setOpenedIn] = useState(agentId);
  if (openedIn !== agentId) {
    setOpenedIn(agentId);
    setExchange(null);
  }
  return [exchange, setExchange];
}
