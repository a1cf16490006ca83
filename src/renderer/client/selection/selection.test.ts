import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { boxBot, createTestRoster, serverBot, settled } from '../roster/testing/testRoster.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createSelectionStore } from './selection.ts';

async function openWindow(
  stored?: Map<string, string>,
  popout: { onlyAgentId?: string; firstTaskId?: string } = {},
) {
  const bench = createTestRoster(createManualClock(), stored);
  const selection = createSelectionStore({
    ...bench,
    mainAgent: { snapshots: createCell({ kind: 'unknown' as const }) },
    experiments: { isGateOn: () => true },
    transcript: { hydrateFromOpen: async () => {} },
    sidebarOrder: (rows) => rows.map(({ id }) => id),
    onlyAgentId: null,
    ...popout,
  });
  await selection.restore('ada');
  const choose = async (id: string) => {
    selection.select(id);
    await settled();
  };
  return { ...bench, selection, choose };
}

test('the remembered Bot opens from the saved roster, and stays until its own source answers without it', async () => {
  const first = await openWindow();
  await first.start({ box: [boxBot('a')], server: [serverBot('s')] });
  await first.choose('s');
  await first.clock.advance(1000);
  await settled();

  const { selection, connect, listBox, listServer, answer } = await openWindow(first.stored);
  await connect();
  selection.connect();
  expect(selection.readCurrentAgentId()).toBe('s');
  expect([await answer('noteMountedAgent'), await answer('noteTranscriptOpened')]).toEqual([
    { id: 's' },
    { id: 's' },
  ]);
  listBox([boxBot('a', { isActive: true })]);
  await answer('listOrvoBotTeamAgents', []);
  expect(selection.readCurrentAgentId()).toBe('s');
  await listServer([]);
  expect(selection.readCurrentAgentId()).toBe('a');
});

test('the open thread comes back with its Bot after a restart, but not when that Bot is chosen later', async () => {
  const first = await openWindow();
  await first.start({ box: [boxBot('a'), boxBot('b')] });
  first.selection.select('b', { sessionId: 'task:t' });
  await first.clock.advance(1000);
  await settled();

  const { selection, start, choose } = await openWindow(first.stored);
  await start({ box: [boxBot('a'), boxBot('b')] });
  selection.connect();
  expect(selection.snapshots.get()).toMatchObject({ currentAgentId: 'b', currentSessionId: 'task:t' });
  expect(selection.isResumed()).toBe(true);
  await choose('a');
  await choose('b');
  expect(selection.readCurrentSessionId()).toBe('');
  expect(selection.isResumed()).toBe(false);
});

test('a Bot of the server stays open while the backend gives no answer about it', async () => {
  const { selection, roster, start, choose, answer, listServer } = await openWindow();
  await start({ box: [boxBot('a', { isActive: true })], server: [serverBot('s')] });
  selection.connect();
  await choose('s');
  // The user's team becomes known, and the list is read anew.
  await roster.noteOpenTeam({ kind: 'known', teamId: 7 });
  await answer('readServerRoster', hostRefusal(failureCodes.transport));
  await answer('listOrvoBotTeamAgents', []);
  expect(selection.readCurrentAgentId()).toBe('s');
  roster.refresh();
  await listServer([]);
  expect(selection.readCurrentAgentId()).toBe('a');
});

test('a Bot that the user deletes gives way at once, also while the backend gives no answer', async () => {
  const { selection, roster, start, choose, answer } = await openWindow();
  await start({ box: [boxBot('a'), boxBot('b')], server: [serverBot('s')] });
  selection.connect();
  await choose('b');
  await roster.noteOpenTeam({ kind: 'known', teamId: 7 });
  await answer('readServerRoster', hostRefusal(failureCodes.transport));
  void roster.deleteAgents(['b']);
  await settled();
  expect(selection.readCurrentAgentId()).not.toBe('b');
});

test('a Bot that is deleted or hidden gives way to its neighbour; a hidden one can be opened', async () => {
  const { selection, roster, start, choose, upsert } = await openWindow();
  await start({ box: ['a', 'b', 'c', 'd', 'e'].map((id) => boxBot(id)) });
  selection.connect();
  await choose('b');
  void roster.deleteAgents(['b', 'c']);
  await settled();
  expect(selection.readCurrentAgentId()).toBe('d');
  void roster.setAgentHiddenFromSidebar('d', true);
  expect(selection.readCurrentAgentId()).toBe('e');
  await choose('d');
  upsert(boxBot('a', { name: 'A' }));
  expect(selection.snapshots.get()).toMatchObject({ currentAgentId: 'd', isLoadPending: false });
});

test('a server’s only Bot opens by itself, and none of several', async () => {
  for (const [ids, opened] of [
    [['s'], 's'],
    [['s', 't'], null],
  ] as const) {
    const { selection, start } = await openWindow();
    selection.connect();
    await start({ server: ids.map((id) => serverBot(id)) });
    expect(selection.readCurrentAgentId()).toBe(opened);
  }
});

test('a window that a thread’s notification opened shows that thread', async () => {
  const { selection, connect } = await openWindow(undefined, { onlyAgentId: 'a', firstTaskId: 't' });
  await connect();
  selection.connect();
  expect(selection.snapshots.get()).toMatchObject({ currentAgentId: 'a', currentSessionId: 'task:t' });
});
