import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('a group that moves up in the list doesn’t redraw other chats', async () => {
  const host = createTestHost();
  const { agentId, answers, say } = host.coordinatorOf('ada');
  say({ id: 'e', kind: 'message', role: 'user', content: 'Hello' });
  const spokeAt = { one: 2, other: 1 };
  answers.listAgents = () => [
    { id: agentId, name: 'Ada', isActive: true, lastActivityAt: 9 },
    ...Object.entries(spokeAt).map(([id, lastActivityAt]) => ({
      id,
      name: id,
      isGroup: true,
      lastActivityAt,
    })),
  ];
  const { client } = await openTestClient(host, createManualClock());
  const order = () => client.roster.snapshots.get().agents.rows.map(({ id }) => id);
  await vi.waitFor(() => expect(order()).toEqual([agentId, 'one', 'other']));
  const chat = client.transcript.snapshotsFor(agentId);
  const stop = chat.subscribe(() => {});
  await vi.waitFor(() => expect(chat.get()).toMatchObject({ loadState: 'ready', entries: [{ id: 'e' }] }));

  const before = chat.get();
  spokeAt.other = 3;
  client.roster.refresh();
  await vi.waitFor(() => expect(order()).toEqual([agentId, 'other', 'one']));
  expect(chat.get()).toBe(before);
  stop();
});
