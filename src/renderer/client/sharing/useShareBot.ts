import { useState } from 'react';
import { useClient } from '../useClient.tsx';
import { createShareBot, type ShareBot } from './shareBot.ts';

/** The last attempt at a copy lives as long as the component, so that trying again makes no second one. */
export function useShareBot(): ShareBot {
  const client = useClient();
  const [shareBot] = useState(() => createShareBot(client));
  return shareBot;
}
