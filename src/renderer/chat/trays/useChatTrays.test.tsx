import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useChatTrays } from './useChatTrays.ts';

const usage = (percentUsed: number, hasNonZeroIncludedLimit = true) => ({
  percentUsed,
  hasNonZeroIncludedLimit,
  nextResetMs: null,
  onDemand: null,
});

test.each([
  ['from before the start, with usage left', -1, [usage(3)], 'lifted'],
  ['from before the start, with all of it used', -1, [usage(100)], 'usage_limit'],
  ['from before the start, of a plan that includes none', -1, [usage(0, false)], 'usage_limit'],
  // Some of the week is left, so another limit has stopped the turn.
  ['since the start, with usage left', 1, [usage(97), usage(98)], 'usage_limit'],
  ['since the start, with usage again', 1, [usage(100), usage(3)], 'lifted'],
])('a limit %s', async (_, sinceStartMs, readings, expected) => {
  const host = createTestHost();
  const clock = createManualClock();
  const { agentId, answers } = host.coordinatorOf('ada');
  const tray = { id: 't', kind: 'error', agentId, title: '', detail: '', errorKind: 'usage_limit' };
  answers.getTrays = () => [{ ...tray, createdAt: clock.now() + sinceStartMs }];
  host.handlers.getMivrenWeeklyUsage = () => new Promise(() => {});
  const { client } = await openTestClient(host, clock);

  const Trays = () =>
    useChatTrays(agentId, '').map(({ errorKind, isLifted }) => (isLifted ? 'lifted' : errorKind));
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Trays />
    </TambClientProvider>,
  );
  await vi.waitFor(() => expect(container.textContent).not.toBe(''));
  for (const reading of readings) {
    host.handlers.getMivrenWeeklyUsage = () => reading;
    await act(() => client.weeklyUsage.refresh());
  }
  expect(container.textContent).toBe(expected);
});

test('a failure in a thread shows in the main chat exactly while no threads are offered', async () => {
  const host = createTestHost();
  const gates = (isOn: boolean) => ({ featureGates: { tamb_tasks: isOn }, accountSlot: 'ada' });
  host.handlers.getExperimentsSnapshot = () => gates(false);
  const { agentId, answers, say, tell } = host.coordinatorOf('ada');
  const roster = Promise.withResolvers();
  answers.listAgents = () => roster.promise;
  answers.getTrays = () => [];
  const { client } = await openTestClient(host, createManualClock());
  const Trays = () => useChatTrays(agentId, '').map(({ detail }) => detail);
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Trays />
    </TambClientProvider>,
  );
  const shows = (text: string) => vi.waitFor(() => expect(container.textContent).toBe(text));

  act(() => say({ id: 'e', kind: 'message', role: 'user', content: 'Hello', taskId: 't' }));
  const failedAtMs = Date.now() + 1;
  const failure = { agentId, sessionId: '', turnId: 't', summary: 'Why', failedAtMs };
  act(() => tell('turn-failed', { ...failure, code: 'unknown' }));
  await shows('Why');
  act(() => host.emit('experiments-changed', gates(true)));
  await shows('');
  // A group has none.
  act(() => roster.resolve([{ id: agentId, name: 'Group', isActive: true, isGroup: true }]));
  await shows('Why');
});
