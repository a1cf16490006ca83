import { createContext, use } from 'react';

export const BotMultiplayerContext = createContext<(() => void) | null>(null);

/** Opens the dialog about the current Bot. Null unless that is a team's. */
export const useOpenBotSharingDialog = (): (() => void) | null => use(BotMultiplayerContext);
