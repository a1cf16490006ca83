import { expect, test, vi } from 'vitest';
import { IDLE } from '../../../contracts/coordinator/withdrawnLiveState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('a Bot that is cut off is not displayed at work until the box says so again, yet its turn goes on', async () => {
  const host = createTestHost();
  const { agentId, answers, tell, hold } = host.coordinatorOf('ada');
  const question = { awaitingUserResponse: { tabId: 't', reason: 'question', since: 1 } };
  const work = { isRunning: true, currentActivity: { kind: 'tool' } };
  answers.listAgents = () => [
    { id: agentId, name: 'Ada', snapshotEpoch: 'e', ...work, ...question },
    { id: 'juniper', name: 'Juniper', harness: 'temporal' },
  ];
  const { client, clock } = await openTestClient(host, createManualClock());
  const displayed = (id = agentId) => client.displayedRoster.get().agentsById.get(id);
  const isLive = (now: boolean) =>
    vi.waitFor(() => {
      tell('gateway-stream', { isLive: now });
      expect(client.connection.snapshots.get().isStreamLive).toBe(now);
    });
  await isLive(true);
  await vi.waitFor(() => expect(displayed()).toMatchObject(work));

  await isLive(false);
  await clock.advance(2000);
  expect(displayed()).toMatchObject(work);
  await clock.advance(1000);
  expect(displayed()).toMatchObject({ isRunning: false, ...question });
  expect(displayed()).not.toHaveProperty('currentActivity');
  expect(client.roster.agentNow(agentId)).toMatchObject(work);

  const row = displayed();
  tell('server-agent-state', { agentId: 'juniper', live: { ...IDLE, isRunning: true } });
  await vi.waitFor(() => expect(displayed('juniper')?.isRunning).toBe(true));
  expect(displayed()).toBe(row);

  const letGo = hold();
  for (const isBack of [true, false, true]) {
    await isLive(isBack);
    expect(displayed()?.isRunning).toBe(false);
  }
  letGo();
  await vi.waitFor(() => expect(displayed()).toMatchObject(work));
});
