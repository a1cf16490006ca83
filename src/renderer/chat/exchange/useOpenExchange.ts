import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import type { Exchange } from './exchangeEntries.ts';

/** The exchange that lies over a chat. It closes when the user goes elsewhere, even to a message beneath it. */
export function useOpenExchange(
  agentId: string,
  sessionId: string,
): [Exchange | null, (exchange: Exchange | null) => void] {
  const [exchange, setExchange] = useState<Exchange | null>(null);
  const chatKey = JSON.stringify([agentId, sessionId]);
  const [openedIn, setOpenedIn] = useState(chatKey);
  if (openedIn !== chatKey) {
    setOpenedIn(chatKey);
    setExchange(null);
  }
  const { desktopWindow } = useClient();
  useEffect(() => desktopWindow.subscribeFocusAgent(() => setExchange(null)), [desktopWindow]);
  return [exchange, setExchange];
}
