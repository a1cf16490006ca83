import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

/** How much each Bot is used. */
export const createBotAnalyticsStore = ({ desktop, clock }: ModuleDeps) =>
  createKeyedResource({
    name: 'getBotAnalytics',
    read: (agentId) => desktop.getBotAnalytics({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
