import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createSlackAppFlow, type SlackAppConnectFlow } from './slackAppFlow.ts';

const WAIT_POLL_MS = 3000;
const DECISION_POLL_MS = 10_000;

export function createSlackAppModule(deps: ModuleDeps): ClientModule<{ slackApp: SlackAppConnectFlow }> {
  const polling = (name: string, intervalMs: number) =>
    createPollingPolicy({ name, intervalMs, leading: false, clock: deps.clock });
  const slackApp = createSlackAppFlow({
    ...deps,
    waitPolling: polling('slack-workspace-wait', WAIT_POLL_MS),
    decisionPolling: polling('slack-decision-wait', DECISION_POLL_MS),
  });
  return { members: { slackApp }, ports: {}, lifecycle: combineLifecycles(slackApp) };
}
