import { type WindowPart, windowPart } from '../platform/windowPart.ts';
import { useMainAgentChooser } from './main-bot/useMainAgentChooser.ts';
import { MessagingOffersHost } from './messaging-offers/MessagingOffersHost.tsx';

export const windowParts: readonly WindowPart[] = [
  { Part: MessagingOffersHost, isMainWindowOnly: true },
  windowPart({
    useShown: useMainAgentChooser,
    load: async () => (await import('./main-bot/MainBotDialog.tsx')).MainBotDialog,
  }),
];
