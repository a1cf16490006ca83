import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useLauncherUpkeep } from './useLauncherUpkeep.ts';

function Upkeep() {
  useLauncherUpkeep('ledger');
  return null;
}

test('only the user’s own conversation with a teammate’s Bot is read', async () => {
  const host = createTestHost();
  const read = vi.fn(() => ({ entries: [], ordered: { replicaKey: '', epoch: '', sequence: 1 } }));
  host.coordinatorOf('ada').answers.getAgentTranscriptTail = read;
  const ledger = { agentId: 'ledger', name: 'Ledger', harness: 'temporal', createdAtMs: 1, updatedAtMs: 1 };
  host.handlers.listOrvoBotTeamAgents = () => [
    { ...ledger, viewerIsOwner: false, viewerSessionId: 'member:1' },
  ];
  host.handlers.getExperimentsSnapshot = () => ({ featureGates: { orvo_bot_multiplayer: true } });
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.roster.agentNow('ledger'));
  await mount(
    <TambClientProvider client={client}>
      <Upkeep />
    </TambClientProvider>,
  );
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  expect(read.mock.calls).toMatchObject([[{ sessionId: 'member:1' }]]);
});
