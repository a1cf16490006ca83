import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../testing/testClient.ts';
import { createTestHost } from '../../testing/testHost.ts';

test('a call whose code is still loading when the account changes is never made by the next one', async () => {
  const host = createTestHost();
  const { client } = await openTestClient(host, createManualClock());
  const { agentId } = host.coordinatorOf('ada');
  await vi.waitUntil(() => client.roster.agentNow(agentId));
  expect(client.voiceCalls.startVoiceCall(agentId)).toBe(true);
  host.signIn('bob');
  await Promise.all([import('./voiceCallStore.ts'), import('./callJournal.ts')]);
  await new Promise((done) => setTimeout(done));
  expect(client.accountSlot.get()).toBe('bob');
  expect(client.voiceCalls.snapshots.get()).toBeNull();
});
