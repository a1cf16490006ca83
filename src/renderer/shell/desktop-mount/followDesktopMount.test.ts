import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { followDesktopMount } from './followDesktopMount.ts';
import { mountedBot } from './mountedBot.ts';

test('an account that comes back tells of its Bots again, also when the one between has none', async () => {
  const before = mountedBot.get();
  onTestFinished(() => mountedBot.set(before));
  const host = createTestHost();
  host.coordinatorOf('bob').answers.listAgents = () => [];
  const shared: unknown[] = [];
  host.handlers.followDesktopMount = () => ({ ...before, isSupported: true, isAvailable: true });
  host.handlers.shareMountableBots = ({ accountSlot }) => void shared.push(accountSlot);
  const { client } = await openTestClient(host, createManualClock());
  followDesktopMount(client);
  await vi.waitFor(() => expect(shared).toEqual(['ada']));

  host.signIn('bob');
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  host.signIn('ada');
  await vi.waitFor(() => expect(shared).toEqual(['ada', 'ada']));
});
