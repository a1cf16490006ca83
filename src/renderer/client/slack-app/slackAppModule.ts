import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createSlackAppFlow, type SlackAppFlow } from './slackAppFlow.ts';

const POLL_MS = 3000;

export function createSlackAppModule(deps: ModuleDeps): ClientModule<{ slackApp: SlackAppFlow }> {
  const waitPolling = createPollingPolicy({
    name: 'slack-workspace-wait',
    intervalMs: POLL_MS,
    leading: false,
    clock: deps.clock,
  });
  const slackApp = createSlackAppFlow({ ...deps, waitPolling });
  return { members: { slackApp }, ports: {}, lifecycle: combineLifecycles(slackApp) };
}
