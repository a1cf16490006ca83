import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { TeamsInstallState } from '../../../contracts/host/teamsApp.ts';
import { realClock } from '../../../foundation/clock.ts';
import { blankRow } from '../../client/roster/agentRow.ts';
import { notConnected } from '../../client/teams-app/testing/notConnected.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { TeamsAppDialog } from './TeamsAppDialog.tsx';

const installed: TeamsInstallState = {
  ...notConnected,
  status: 'installed',
  tenant: { tenantId: 'harbour', displayName: 'Harbour Studio' },
  catalogAppId: 'app',
};

test('opening another Bot’s chat while a removal from Teams is being confirmed removes neither Bot', async () => {
  const host = createTestHost();
  const removed: unknown[] = [];
  Object.assign(host.handlers, {
    getOrvoBotTeamsInstallState: () => installed,
    getExperimentsSnapshot: () => ({ featureGates: { orvo_bot_team_integration_enabled: true } }),
    uninstallOrvoBotTeamsApp({ agentId }: { agentId: string }) {
      removed.push(agentId);
      return { kind: 'removed', catalogRemovalPendingAdmin: false };
    },
  });
  const { client } = await openTestClient(host, realClock);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  const agent = {
    ...blankRow('wren'),
    name: 'Wren',
    serverId: 'record',
    harness: 'temporal' as const,
    visibility: 'team' as const,
  };
  root.render(
    <TambClientProvider client={client}>
      <TeamsAppDialog agent={agent} onClose={() => {}} />
    </TambClientProvider>,
  );
  const remove = await vi.waitUntil(() =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Remove'),
  );
  remove.click();
  const question = await vi.waitUntil(() => client.alert.shown.get());
  expect(question.request.title).toContain('Wren');

  root.render(null);
  onTestFinished(client.teamsApp.view({ agentId: 'robin' }));
  await vi.waitUntil(() => client.teamsApp.session.get()?.step.kind === 'installed');
  await vi.waitUntil(() => !client.alert.shown.get());
  question.answer(true);
  await new Promise((done) => setTimeout(done));
  expect(removed).toEqual([]);
});
