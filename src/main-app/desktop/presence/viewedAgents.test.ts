import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { viewStateHandlers } from '../viewStateHandlers.ts';
import type { PresenceReport } from './clientPresence.ts';
import { createViewedAgents } from './viewedAgents.ts';

test('the backend is told which Bot’s conversation is on the screen, for as long as it is', async () => {
  const clock = createManualClock();
  const { runtime } = createRuntimeDouble({ clock });
  const openPage = () =>
    runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} }).page;
  const [main, popout] = [openPage(), openPage()];
  const told: PresenceReport[] = [];
  let isWatched = true;
  const presence = {
    async report(report: PresenceReport) {
      told.push(report);
      return { presenceTtlMs: report.viewing ? 60_000 : 0 };
    },
    noteAccountDeparted() {},
  };
  const viewed = createViewedAgents({ clock, isWatched: () => isWatched, presence });
  const { setComposingAgent } = viewStateHandlers({
    presence,
    viewedAgents: viewed,
    computerViews: { note: async () => {} },
  });
  const saysOf = (agentId: string) =>
    told.splice(0).map((report) => (report.agentId === agentId ? report.viewing : report.agentId));

  await viewed.view(main, { agentId: 'a', viewedAtMs: 5 });
  await viewed.view(popout, { agentId: 'a' });
  await clock.advance(30_000);
  expect(saysOf('a')).toEqual([true, true, true, true]);
  // The other window still shows it.
  await viewed.view(main, { agentId: null });
  await clock.advance(30_000);
  expect(saysOf('a')).toEqual([true]);
  await viewed.view(popout, { agentId: 'b' });
  expect(saysOf('b')).toEqual(['a', true]);
  // What arrives while the user looks away must stay unread.
  expect(viewed.viewNow()).toMatchObject({ agentId: 'b', viewing: true });
  isWatched = false;
  expect(viewed.viewNow()).toEqual({ viewing: false });
  viewed.noteAttentionMoved();
  await clock.advance(60_000);
  expect(saysOf('b')).toEqual([false]);
  // A busy page reports the last keystroke late.
  await setComposingAgent({ agentId: 'b', composing: true }, { sender: popout });
  expect(saysOf('b')).toEqual([false]);
  // Writing in a thread doesn't mean that the main chat was seen.
  await viewed.view(popout, { agentId: 'b', taskId: 't' });
  await setComposingAgent({ agentId: 'b', composing: true }, { sender: popout });
  expect(told.splice(0)).toMatchObject([{ taskId: 't' }]);
  isWatched = true;
  viewed.noteAttentionMoved();
  expect(saysOf('b')).toEqual([true]);
  // Otherwise what arrives soon after the app has quit would count as read.
  await viewed.leaveAll();
  viewed.noteAttentionMoved();
  expect(saysOf('b')).toEqual([false]);
  await viewed.view(popout, { agentId: 'b' });
  expect(saysOf('b')).toEqual([true]);
  viewed.noteAccountDeparted();
  viewed.noteAttentionMoved();
  await viewed.view(popout, { agentId: null });
  await clock.advance(60_000);
  expect(told).toEqual([]);
});

test('a view that couldn’t be reported during an outage is reported after it, if the chat is still open', async () => {
  const clock = createManualClock();
  const { page } = createRuntimeDouble({ clock }).runtime.windows.open({
    title: 'App',
    content: { width: 800, height: 600 },
    page: {},
  });
  let isReachable = false;
  const heard: PresenceReport[] = [];
  const viewed = createViewedAgents({
    clock,
    isWatched: () => true,
    presence: {
      async report(presence) {
        if (!isReachable) throw new Error('offline');
        heard.push(presence);
        return { presenceTtlMs: 60_000 };
      },
    },
  });
  await expect(viewed.view(page, { agentId: 'a', viewedAtMs: 5 })).rejects.toThrow('offline');
  isReachable = true;
  await clock.advance(60_000);
  expect(heard[0]).toMatchObject({ agentId: 'a', viewing: true, seenViewedAtMs: 5 });

  isReachable = false;
  await clock.advance(60_000);
  isReachable = true;
  heard.length = 0;
  await clock.advance(60_000);
  expect(heard).not.toEqual([]);

  // A chat that was opened and left meanwhile is reported as soon as the backend is back.
  isReachable = false;
  await expect(viewed.view(page, { agentId: 'b' })).rejects.toThrow('offline');
  isReachable = true;
  heard.length = 0;
  viewed.noteReturn();
  await clock.advance(1);
  viewed.noteReturn();
  await clock.advance(1);
  expect(heard.map(({ agentId, viewing }) => [agentId, viewing])).toEqual([
    ['a', false],
    ['b', true],
  ]);

  isReachable = false;
  await clock.advance(60_000);
  await viewed.view(page, { agentId: null });
  isReachable = true;
  heard.length = 0;
  await clock.advance(60_000);
  expect(heard).toEqual([]);
});
