import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createSlackAppFlow, type SlackAppConnectFlow } from './slackAppFlow.ts';

export function createSlackAppModule(deps: ModuleDeps): ClientModule<{ slackApp: SlackAppConnectFlow }> {
  const slackApp = createSlackAppFlow(deps);
  return { members: { slackApp }, ports: {}, lifecycle: combineLifecycles(slackApp) };
}
