import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createTeamsAppFlow, type TeamsAppConnectFlow } from './teamsAppFlow.ts';

const POLL_MS = 3000;

export function createTeamsAppModule(deps: ModuleDeps): ClientModule<{ teamsApp: TeamsAppConnectFlow }> {
  const polling = (name: string) =>
    createPollingPolicy({ name, intervalMs: POLL_MS, leading: false, clock: deps.clock });
  const teamsApp = createTeamsAppFlow({
    ...deps,
    consentPolling: polling('teams-consent-wait'),
    installPolling: polling('teams-install-watch'),
  });
  return { members: { teamsApp }, ports: {}, lifecycle: combineLifecycles(teamsApp) };
}
