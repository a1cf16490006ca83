import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createTeamsAppFlow, type TeamsAppConnectFlow } from './teamsAppFlow.ts';

export function createTeamsAppModule(deps: ModuleDeps): ClientModule<{ teamsApp: TeamsAppConnectFlow }> {
  const teamsApp = createTeamsAppFlow(deps);
  return { members: { teamsApp }, ports: {}, lifecycle: combineLifecycles(teamsApp) };
}
