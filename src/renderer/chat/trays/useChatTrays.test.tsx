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
])('a limit %s is shown as $3', async (_, sinceStartMs, readings, expected) => {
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

test('a failure in a thread shows in the main chat only while no threads are offered', async () => {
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
  // A group has no threads.
  act(() => roster.resolve([{ id: agentId, name: 'Group', isActive: true, isGroup: true }]));
  await shows('Why');
});

test('each chat shows its own failure, even while the Bot works in another or fails there too', async () => {
  const host = createTestHost();
  const { agentId, answers, say, tell } = host.coordinatorOf('ada');
  answers.listAgents = () => [{ id: agentId, name: 'Ada', isActive: true, harness: 'temporal' }];
  const read = Promise.withResolvers<void>();
  for (const method of ['openAgentTail', 'getAgentTranscriptTail']) {
    const answer = answers[method]!;
    answers[method] = (args) => read.promise.then(() => answer(args));
  }
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.roster.agentNow(agentId));
  const Trays = ({ sessionId }: { sessionId: string }) =>
    `${useChatTrays(agentId, sessionId)
      .map(({ detail, actions = [] }) => detail + (actions[0]?.kind === 'roll-back' ? ' (Edit)' : ''))
      .join()} | `;
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Trays sessionId="" />
      <Trays sessionId="task:t" />
    </TambClientProvider>,
  );
  const write = (clientNonce: string, taskId?: string) =>
    act(() => say({ id: clientNonce, kind: 'message', role: 'user', content: 'Hello', clientNonce, taskId }));
  const fail = (
    clientNonce: string,
    summary: string,
    { canRollBack, isRunning = false }: { canRollBack?: true; isRunning?: boolean } = {},
  ) =>
    act(() => {
      const [turnId, failedAtMs] = [clientNonce, Date.now() + 1];
      const failure = { agentId, sessionId: '', turnId, summary, failedAtMs, canRollBack };
      tell('turn-failed', { ...failure, code: 'unknown' });
      const lastTurnSettlement = { turnId, clientNonce, outcome: 'failed', settledAtMs: failedAtMs };
      const ended = isRunning ? { endedTurn: { turnId, clientNonce } } : { lastTurnSettlement };
      const work = { isRunning, isRunningTurn: isRunning, isComposingMessage: false, isRetrying: false };
      tell('server-agent-state', {
        agentId,
        live: { ...work, awaitingUserResponse: null, ...ended },
      });
    });
  const shows = (text: string) => vi.waitFor(() => expect(container.textContent).toBe(text));

  write('aside', 't');
  write('main');
  fail('aside', 'In the thread', { isRunning: true });
  // Only the entries tell in which chat the failed prompt was written.
  await shows('In the thread |  | ');
  read.resolve();
  await shows(' | In the thread | ');
  fail('main', 'In the main chat');
  await shows('In the main chat | In the thread | ');
  // Reported once more, the failure stays in its chat, although the Bot's row names another turn by now.
  const repeated = { agentId, sessionId: '', turnId: 'aside', summary: 'Again', failedAtMs: Date.now() + 1 };
  act(() => tell('turn-failed', { ...repeated, code: 'unknown' }));
  await shows('In the main chat | Again | ');
  write('again', 't');
  fail('again', 'Blocked', { canRollBack: true });
  await shows('In the main chat | Blocked (Edit) | ');
  // Taking back the thread's message would take back this one, too.
  write('last');
  await shows('In the main chat | Blocked | ');
});
