import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { AgentSidebarState } from '../../../contracts/coordinator/serverAgentState.ts';
import { transportFailure } from '../transport/failures.ts';
import { boxBot, createTestRoster, serverBot, settled, teamBot } from './testing/testRoster.ts';

const offline = () => transportFailure('read', 'offline', 'network');
const sidebarState = (fields: Partial<AgentSidebarState>): AgentSidebarState => ({
  hasUnread: false,
  unreadCount: 0,
  unreadThreadCount: 0,
  notificationsEnabled: true,
  notifyOnUpdatesEnabled: true,
  isHiddenFromSidebar: false,
  ...fields,
});
const running = {
  isRunning: true,
  isRunningTurn: true,
  isComposingMessage: false,
  isRetrying: false,
  awaitingUserResponse: null,
};

test('the lists of box, server and team become one, each deciding its own fields', async () => {
  const { roster, start, ids } = createTestRoster(createManualClock());
  const picture = { avatarVersion: 'v1', avatarDataUrl: 'data:1' };
  await start({
    box: [
      boxBot('box', { lastActivityAt: 5 }),
      serverBot('both', { name: 'old', lastActivityAt: 9, updatedAt: 7, ...picture }),
      serverBot('repainted', { lastActivityAt: 3, ...picture }),
      serverBot('deleted'),
    ],
    server: [
      serverBot('both', { updatedAt: 2, avatarVersion: 'v1', sharedWithOthers: true }),
      serverBot('repainted', { avatarVersion: 'v2' }),
    ],
    team: [
      teamBot('mine', { viewerIsOwner: true }),
      teamBot('offered', { teamRank: 1 }),
      teamBot('required', { teamRank: 0, isTeamDefault: true }),
    ],
  });
  expect(ids()).toEqual(['both', 'box', 'repainted', 'required', 'offered']);
  expect(roster.agentNow('both')).toMatchObject({
    name: 'both',
    updatedAt: 7,
    avatarDataUrl: 'data:1',
    sharedWithOthers: true,
  });
  expect(roster.agentNow('repainted')?.avatarDataUrl).toBeNull();
  expect(['required', 'offered'].map((id) => roster.agentNow(id)?.isHiddenFromSidebar)).toEqual([
    false,
    true,
  ]);
  expect(roster.snapshots.get()).toMatchObject({
    loadState: 'ready',
    hasSettledSources: true,
    isFetching: false,
  });
});

test("a server's Bot follows the activity feed, and an older report on hiding it doesn't count", async () => {
  const { roster, start } = createTestRoster(createManualClock());
  await start({ box: [serverBot('s', { isRunning: true })], server: [serverBot('s')] });
  const lastTurnSettlement = { turnId: 't', outcome: 'ok', settledAtMs: 1, clientNonce: 'n' };
  const question = { awaitingUserResponse: { tabId: 't', reason: 'question', since: 1 } };
  roster.ingestActivity({ agentId: 's', live: { ...running, ...question, lastTurnSettlement } });
  roster.ingestActivity({
    agentId: 's',
    client: sidebarState({ isHiddenFromSidebar: true, stateUpdatedAt: 9 }),
  });
  roster.ingestActivity({
    agentId: 's',
    client: sidebarState({ stateUpdatedAt: 8, lastActivityAt: 50, lastMessagePreview: 'Hi' }),
  });
  expect(roster.agentNow('s')).toMatchObject({
    isRunning: true,
    isHiddenFromSidebar: true,
    updatedAt: 50,
    lastEntry: { text: 'Hi' },
  });
  roster.withdrawLiveStates();
  expect(roster.agentNow('s')).toMatchObject({ isRunning: false, ...question, lastTurnSettlement });
});

test('a message in one chat changes only its row, and a repeated roster changes nothing', async () => {
  const { roster, start, upsert, listBox } = createTestRoster(createManualClock());
  const box = Array.from({ length: 2000 }, (_, n) =>
    (n % 2 ? boxBot : serverBot)(`b${n}`, { lastActivityAt: n }),
  );
  await start({ box, server: box.filter((row) => row.harness) });
  const before = roster.snapshots.get().agents.rows;
  listBox(box);
  expect(roster.snapshots.get().agents.rows).toBe(before);
  upsert({ id: 'b1', lastEntry: { kind: 'text', text: 'Hel' }, lastActivityAt: 9000 });
  roster.ingestActivity({ agentId: 'b2', live: running });
  const kept = new Set(before);
  expect(roster.snapshots.get().agents.rows.flatMap((row) => (kept.has(row) ? [] : row.id))).toEqual([
    'b1',
    'b2',
  ]);
});

test('only a malformed row or field is dropped, and its event still counts', async () => {
  const { roster, start, upsert, ids } = createTestRoster(createManualClock());
  await start({ box: [null, { id: '../x' }, boxBot('a', { memberIds: 7, lastEntry: { kind: 'text' } })] });
  upsert('nonsense');
  upsert(boxBot('a', { name: 'A' }));
  expect(ids()).toEqual(['a']);
  expect(roster.agentNow('a')).toMatchObject({ name: 'A', memberIds: [], lastEntry: null });
  expect(roster.snapshots.get().isResyncing).toBe(false);
});

test('a gap in the events is closed by one read', async () => {
  const { roster, start, upsert, skipEvent, answer, open, ids } = createTestRoster(createManualClock());
  await start({ box: [boxBot('a')] });
  skipEvent();
  upsert(boxBot('c'));
  upsert(boxBot('d'));
  expect(roster.snapshots.get().isResyncing).toBe(true);
  await answer(
    'listAgents',
    ['a', 'b', 'c'].map((id) => boxBot(id, { snapshotEpoch: 'e' })),
  );
  expect(ids()).toEqual(['a', 'b', 'c', 'd']);
  expect(open('listAgents')).toEqual([]);
});

test('a failed read repeats with backoff and wakes no box; the user’s retry does', async () => {
  const { roster, connect, answer, clock, open } = createTestRoster(createManualClock());
  await connect();
  expect(await answer('listAgents', offline())).toEqual({ demand: 'background' });
  await answer('readServerRoster', offline());
  expect(roster.snapshots.get().loadState).toBe('failed');
  expect(open('listAgents')).toEqual([]);
  await clock.advance(2000);
  expect(await answer('listAgents', offline())).toEqual({ demand: 'background' });
  await answer('readServerRoster', offline());
  roster.retry();
  expect(await answer('listAgents', [])).toEqual({ demand: 'person' });
  await answer('readServerRoster', offline());
  // An empty box doesn't prove that there are no Bots.
  expect(roster.snapshots.get()).toMatchObject({ loadState: 'failed', boxFailure: null });
});

test('a server read that a change has overtaken is dropped; jittered team reads become one', async () => {
  const { roster, start, listServer, ids, clock, open } = createTestRoster(createManualClock());
  await start({});
  roster.noteServerRosterChanged({ jitterTeamAgentRefetch: true });
  roster.noteServerRosterChanged({ jitterTeamAgentRefetch: true });
  await clock.advance(500);
  expect(open('listOrvoBotTeamAgents')).toHaveLength(1);
  roster.refresh();
  await listServer([serverBot('stale')]);
  expect(ids()).toEqual([]);
  await listServer([serverBot('fresh')]);
  expect(ids()).toEqual(['fresh']);
});

test('the saved roster paints first, stays in place, and gives way source by source', async () => {
  const restricted = {
    botAutoReview: { approvalMode: 'read-only' },
    draftingDisabled: true,
    sharedWithOthers: true,
    viewerAllowedActions: ['share_in_place'],
  };
  const first = createTestRoster(createManualClock());
  await first.start({
    box: [
      boxBot('b', { lastActivityAt: 5, isRunning: true, avatarVersion: 'v', avatarDataUrl: 'data:b' }),
      boxBot('gone'),
    ],
    server: [serverBot('s', restricted)],
  });
  const awaitingUserResponse = { tabId: 't', reason: 'question', since: 1 };
  first.roster.ingestActivity({
    agentId: 's',
    live: { ...running, awaitingUserResponse },
    client: sidebarState({ lastActivityAt: 9, lastMessagePreview: 'Hi' }),
  });
  await first.clock.advance(1000);
  await settled();

  const { roster, connect, ids, listBox, listServer } = createTestRoster(createManualClock(), first.stored);
  await connect();
  expect(ids()).toEqual(['s', 'b', 'gone']);
  expect(roster.agentNow('b')).toMatchObject({ isRunning: false, avatarDataUrl: 'data:b' });
  expect(roster.agentNow('s')).toMatchObject({ isRunning: false, awaitingUserResponse });
  listBox([boxBot('b', { lastActivityAt: 5 })]);
  expect([ids(), roster.snapshots.get().isShowingRestoredRoster]).toEqual([['s', 'b'], true]);
  const lastEntry = { kind: 'text', text: 'Hi' };
  listBox([boxBot('b', { lastActivityAt: 5 }), serverBot('s', { lastActivityAt: 9, lastEntry })]);
  expect(roster.agentNow('s')).toMatchObject(restricted);
  await listServer([serverBot('s')]);
  expect([ids(), roster.snapshots.get().isShowingRestoredRoster]).toEqual([['s', 'b'], false]);
  const neverSet = { botAutoReview: { approvalMode: 'default' }, draftingDisabled: false };
  expect(roster.agentNow('s')).toMatchObject({ lastEntry, ...neverSet });
});

test("another team doesn't show the Bots of the one before", async () => {
  const { roster, start, ids, clock, listServer } = createTestRoster(createManualClock());
  await start({ box: [boxBot('b'), serverBot('s')], server: [serverBot('s')], team: [teamBot('t')] });
  await clock.advance(1000);
  await settled();
  roster.refresh();
  await roster.noteOpenTeam({ kind: 'known', teamId: 7 });
  await listServer([serverBot('s')]);
  expect(ids()).toEqual(['b']);
  await roster.noteOpenTeam({ kind: 'known', teamId: null });
  expect(ids().toSorted()).toEqual(['b', 's', 't']);
});

test('a Bot that was just granted is found despite an older read and the delay of a newer one', async () => {
  const { roster, start, answer, listServer, open, clock } = createTestRoster(createManualClock());
  await start({});
  roster.noteTeamGateChanged();
  const finding = roster.findAgent('granted');
  await answer('listAgents', []);
  while (open('readServerRoster').length > 0) await listServer([]);
  await answer('listOrvoBotTeamAgents', []);
  roster.noteServerRosterChanged({ jitterTeamAgentRefetch: true });
  await listServer([]);
  await answer('listOrvoBotTeamAgents', []);
  await clock.advance(500);
  await answer('listOrvoBotTeamAgents', [teamBot('granted')]);
  expect(await finding).toMatchObject({ kind: 'found' });
});

test('nothing of one account reaches the next: no row, no answer, no step of a write', async () => {
  const { roster, start, connect, answer, listServer, open, ids, clock, stored } = createTestRoster(
    createManualClock(),
  );
  await start({ server: [serverBot('s')] });
  roster.refresh();
  const underWay = [
    roster.createAgent({ name: 'new', description: '' }),
    roster.updateAgent('s', { name: 'one' }),
    roster.updateAgent('s', { name: 'two' }),
  ];
  const finding = roster.findAgent('x');
  await settled();
  roster.reset();
  await connect('bo');
  await listServer([serverBot('s')]);
  await answer('createAgent', { agent: boxBot('new') });
  await answer('updateOrvoBotAgent', { updatedAtMs: 1 });
  await Promise.all(underWay);
  await clock.advance(1000);
  await settled();
  expect(await finding).toEqual({ kind: 'account-changed' });
  expect([ids(), open('updateAgent'), open('updateOrvoBotAgent')]).toEqual([[], [], []]);
  expect(stored.get('account/bo/roster')).toContain('"rows":[]');
});
