import { developmentEdge } from '../../../contracts/host/developmentEdge.ts';
import type { PageTransport } from '../../../foundation/edge/declaration.ts';
import { createEdgeBridge } from '../../../foundation/edge/edgeBridge.ts';
import type { Client } from '../../client/client.ts';
import type { ReadOverrides } from '../../client/reads/readEnvironment.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { type DevToolingRegistry, registerDevAgentCreator } from './agentCreator.ts';

type CreateAgent = Parameters<DevToolingRegistry['registerAgentCreator']>[0];

/** Puts what a developer can do with the app into the page's console, as `tambDeveloper`. */
export function exposeDeveloperTools(of: {
  client: Client;
  transport: PageTransport;
  overrides: ReadOverrides;
}): void {
  const { bonfire, unifiedBilling, transcriptHold } = of.client;
  const tools: {
    host: unknown;
    reads: ReadOverrides;
    pretend: Record<'referrals' | 'billing', unknown>;
    transcriptHold: Pick<typeof transcriptHold, 'causeFor' | 'holdForDev'>;
    createAgent?: CreateAgent;
  } = {
    host: createEdgeBridge(developmentEdge, of.transport),
    /** `reads.force('usage', 'failed')` shows a view as if that read had failed. */
    reads: of.overrides,
    /** `pretend.referrals({ readStatus, createLink, sendInvite })` answers for the service, until it gets null. */
    pretend: { referrals: bonfire.setDevScenario, billing: unifiedBilling.setDevScenario },
    /** `transcriptHold.holdForDev(true)` keeps the open conversation as if it were still being read, until false. */
    transcriptHold,
  };
  registerDevAgentCreator(of.client, {
    registerAgentCreator(create) {
      tools.createAgent = create;
      return () => delete tools.createAgent;
    },
  });
  of.client.desktop.subscribe({
    'onboarding-wanted': () => reportOutcome('developer-tools', of.client.firstRun.restartOnboarding()),
  });
  Object.assign(globalThis, { tambDeveloper: tools });
  reportOutcome('developer-tools', tellOfRealBox(of.client));
}

/** A developer who asked for their real box should know whether they have it before they try something out. */
async function tellOfRealBox({ desktop }: Client): Promise<void> {
  const { isRequested, isAttached } = await desktop.attachProdBoxStatus();
  if (isAttached) console.warn('[tamb] This app works on your real Bots.');
  else if (isRequested)
    console.warn('[tamb] TAMB_ATTACH_PROD_BOX: another backend or box is set, and is used.');
}
