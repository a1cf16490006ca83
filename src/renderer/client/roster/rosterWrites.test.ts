import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal, transportFailure } from '../transport/failures.ts';
import { boxBot, createTestRoster, serverBot, settled, teamBot } from './testing/testRoster.ts';

const offline = () => transportFailure('write', 'offline', 'network');
const refusal = (code: string = failureCodes.renameRefused) => hostRefusal(code, 'Not this one.');
const failureOf = (write: Promise<unknown>) =>
  write.then(
    () => null,
    (error: unknown) => error,
  );

test.each([
  ['a rename', 'updateAgent', { name: 'B' }, 'name', 'B', 'a'],
  ['an unread mark', 'setAgentUnread', true, 'hasUnread', true, false],
  ['hiding', 'setAgentHiddenFromSidebar', true, 'isHiddenFromSidebar', true, undefined],
  ['a voice', 'setAgentVoice', { voiceSpeed: 2 }, 'voiceSpeed', 2, undefined],
  ['no more drafts', 'setAgentDraftingDisabled', true, 'draftingDisabled', true, undefined],
] as const)(
  '%s shows at once, stays if accepted, and goes with a reason if refused',
  async (_, method, arg, field, wanted, old) => {
    const { roster, start, answer, upsert } = createTestRoster(createManualClock());
    await start({ box: [boxBot('a')] });
    const write = () => roster[method]('a', arg as never);
    const shown = () => roster.agentNow('a')?.[field];

    const refused = failureOf(write());
    expect(shown()).toBe(wanted);
    await answer(method, refusal());
    expect([shown(), await refused]).toEqual([old, expect.objectContaining({ message: 'Not this one.' })]);

    void write();
    await answer(method);
    expect(shown()).toBe(wanted);
    // Once the box has caught up, its values count again.
    upsert({ id: 'a', [field]: wanted });
    const elsewhere = typeof wanted === 'boolean' ? !wanted : `${wanted}0`;
    const later = typeof wanted === 'number' ? Number(elsewhere) : elsewhere;
    upsert({ id: 'a', [field]: later });
    expect(shown()).toBe(later);
  },
);

test('a voice changed on another device shows, even if no news came of the change made here', async () => {
  const { roster, start, answer, upsert, listServer } = createTestRoster(createManualClock());
  await start({ box: ['a', 's'].map((id) => boxBot(id, { updatedAt: 1 })), server: [serverBot('s')] });
  const speeds = () => ['a', 's'].map((id) => roster.agentNow(id)?.voiceSpeed);
  for (const id of ['a', 's']) void roster.setAgentVoice(id, { voiceSpeed: 2 });
  await answer('setAgentVoice');
  await answer('setOrvoBotAgentVoice');
  expect(speeds()).toEqual([2, 2]);
  upsert({ id: 'a', voiceSpeed: 3, updatedAt: 2 });
  await listServer([serverBot('s', { voiceSpeed: 3, updatedAt: 2 })]);
  expect(speeds()).toEqual([3, 3]);
});

test('of two quick changes of a voice, the last one shows, even while the news has only the first', async () => {
  const { roster, start, answer, upsert } = createTestRoster(createManualClock());
  await start({ box: [boxBot('a', { updatedAt: 1 })] });
  for (const voiceSpeed of [2, 3]) void roster.setAgentVoice('a', { voiceSpeed });
  await answer('setAgentVoice');
  upsert({ id: 'a', voiceSpeed: 2, updatedAt: 2 });
  await answer('setAgentVoice');
  expect(roster.agentNow('a')?.voiceSpeed).toBe(3);

  for (const voiceSpeed of [4, 5]) void roster.setAgentVoice('a', { voiceSpeed });
  for (const updatedAt of [4, 5]) await answer('setAgentVoice', boxBot('a', { updatedAt }));
  upsert({ id: 'a', voiceSpeed: 4, updatedAt: 4 });
  expect(roster.agentNow('a')?.voiceSpeed).toBe(5);
});

test.each([
  ['counts as made if it is new in the list', 'new', 0, 'new'],
  ['doesn’t count if it was there before', 'old', 0, null],
  ['doesn’t count if it is older than the request', 'new', 3_600_000, null],
])('when the answer to a creation is lost, a Bot of that name %s', async (_, id, ageMs, made) => {
  const clock = createManualClock();
  const { roster, start, answer } = createTestRoster(clock);
  await start({ box: [boxBot('old', { name: 'Moth' })] });
  const creation = roster.createAgent({ name: 'Moth', description: '' }).then(
    ({ agent }) => agent.id,
    () => null,
  );
  await answer('createAgent', offline());
  await answer('listAgents', [boxBot(id, { name: 'Moth', createdAt: clock.now() - ageMs }), boxBot('x')]);
  expect(await creation).toBe(made);
});

test("two renames of a server's Bot go in order, backend first, and the row never steps back", async () => {
  const { roster, start, answer, open, listServer } = createTestRoster(createManualClock());
  await start({ server: [serverBot('s')] });
  void roster.updateAgent('s', { name: 'one' });
  void roster.updateAgent('s', { name: 'two' });
  expect(await answer('updateOrvoBotAgent', { updatedAtMs: 5 })).toEqual({ serverId: 's-s', name: 'one' });
  expect(open('updateOrvoBotAgent')).toEqual([]);
  expect(await answer('updateAgent')).toMatchObject({ serverHolds: { fields: ['name'], savedAtMs: 5 } });
  await listServer([serverBot('s', { name: 'one' })]);
  expect(roster.agentNow('s')?.name).toBe('two');
  expect(await answer('updateOrvoBotAgent', { updatedAtMs: 6 })).toEqual({ serverId: 's-s', name: 'two' });
});

test.each([
  ['of the box', { box: [boxBot('a')] }, 'updateAgent'],
  ['of a teammate’s', { team: [teamBot('a', { viewerCanManage: true })] }, 'updateOrvoBotAgent'],
] as const)('a new description isn’t lost behind a slow rename, for a Bot %s', async (_, listed, method) => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start(listed as unknown as Parameters<typeof start>[0]);
  void roster.updateAgent('a', { name: 'New', description: 'old' });
  void roster.updateAgent('a', { name: 'New', description: 'new' });
  await settled();
  expect(open(method)).toHaveLength(1);
  await answer(method, { updatedAtMs: 1 });
  expect(JSON.stringify(await answer(method, { updatedAtMs: 2 }))).toContain('"description":"new"');
});

test.each(['box', 'server'])(
  'renaming a Bot of the %s keeps the description that another device has just given it',
  async (home) => {
    const { roster, start, answer, listServer } = createTestRoster(createManualClock());
    const listed = (description: string) => [(home === 'box' ? boxBot : serverBot)('a', { description })];
    await start({ [home]: listed('old') });
    void roster.updateAgent('a', { name: 'New', description: 'old' });
    if (home === 'box') await answer('listAgents', listed('theirs'));
    else {
      await answer('updateOrvoBotAgent', { updatedAtMs: 1 });
      await listServer(listed('theirs'));
    }
    expect(await answer('updateAgent')).toMatchObject({ profile: { name: 'New', description: 'theirs' } });
  },
);

test.each([
  ['refuses', refusal(), 0],
  ["can't be reached", offline(), 1],
])('a new name goes to the box only if the backend is out of reach: it %s', async (_, failure, boxWrites) => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start({ server: [serverBot('s')] });
  void failureOf(roster.updateAgent('s', { name: 'one' }));
  await answer('updateOrvoBotAgent', failure);
  expect([open('updateAgent').length, roster.isProfileEditRolledBack(failure)]).toEqual([
    boxWrites,
    boxWrites === 0,
  ]);
});

test('a Bot that another device has just hidden stays hidden when an older answer to showing it arrives', async () => {
  const { roster, start, answer, upsert } = createTestRoster(createManualClock());
  await start({ box: [boxBot('a', { isHiddenFromSidebar: true, updatedAt: 1 })] });
  void roster.setAgentHiddenFromSidebar('a', false);
  upsert({ id: 'a', isHiddenFromSidebar: true, updatedAt: 3 });
  await answer('setAgentHiddenFromSidebar', { stateUpdatedAt: 2 });
  expect(roster.agentNow('a')?.isHiddenFromSidebar).toBe(true);
});

test("changes that didn't get through are sent when the box is back", async () => {
  const { roster, start, answer, listBox } = createTestRoster(createManualClock());
  await start({ box: [boxBot('a')], server: [serverBot('s')] });
  void failureOf(roster.updateAgent('a', { name: 'B' }, { whenUnreachable: 'resend' }));
  void failureOf(roster.setAgentHiddenFromSidebar('a', true));
  const picture = roster.setAgentAvatarBytes({ id: 's', pngBase64: '' });
  await answer('updateOrvoBotAgent', { updatedAtMs: 1 });
  for (const method of ['updateAgent', 'setAgentHiddenFromSidebar', 'setAgentAvatarBytes'])
    await answer(method, offline());
  await picture;
  expect(roster.agentNow('a')).toMatchObject({ name: 'B', isHiddenFromSidebar: true });

  listBox([boxBot('a')]);
  expect(await answer('updateAgent')).toMatchObject({ id: 'a', profile: { name: 'B' } });
  expect(await answer('setAgentHiddenFromSidebar')).toEqual({ id: 'a', isHidden: true });
  expect(await answer('setAgentAvatarBytes')).toEqual({ id: 's', pngBase64: null, serverHoldsPicture: true });
});

test('changes that a sleeping box missed are sent after a restart, but not over newer ones', async () => {
  const first = createTestRoster(createManualClock());
  const bots = ['a', 'b'].map((id) => boxBot(id));
  await first.start({ box: bots });
  for (const id of ['a', 'b']) void first.roster.updateAgent(id, { name: 'New' });
  void first.roster.setAgentHiddenFromSidebar('b', true);
  await first.clock.advance(1000);
  await first.roster.keepUnsent();

  const { roster, connect, listBox, answer, open } = createTestRoster(createManualClock(), first.stored);
  await connect();
  void roster.updateAgent('a', { name: 'Newer' });
  listBox([boxBot('a'), boxBot('b', { name: 'Elsewhere' })]);
  expect(await answer('setAgentHiddenFromSidebar')).toEqual({ id: 'b', isHidden: true });
  const sent: unknown[] = [];
  while (open('updateAgent').length > 0) sent.push(await answer('updateAgent'));
  expect(sent.at(-1)).toMatchObject({ id: 'a', profile: { name: 'Newer' } });
  expect(sent).not.toContainEqual(expect.objectContaining({ id: 'b' }));
  expect(roster.agentNow('b')).toMatchObject({ name: 'Elsewhere', isHiddenFromSidebar: true });
  expect([...first.stored.keys()].join()).not.toContain('unsent');
});

test('of two names given in two runs of the app while the box was away, only the later one is sent', async () => {
  let stored: Map<string, string> | undefined;
  for (const name of ['New', 'Newer']) {
    const { roster, connect, start, ...offlineRun } = createTestRoster(createManualClock(), stored);
    await (stored ? connect() : start({ box: [boxBot('a')] }));
    void roster.updateAgent('a', { name });
    await roster.keepUnsent();
    ({ stored } = offlineRun);
  }
  const { connect, listBox, answer, open } = createTestRoster(createManualClock(), stored);
  await connect();
  listBox([boxBot('a')]);
  expect(await answer('updateAgent')).toMatchObject({ id: 'a', profile: { name: 'Newer' } });
  expect(open('updateAgent')).toEqual([]);
});

test('changes that the backend missed are sent after a restart, but not over newer ones', async () => {
  const first = createTestRoster(createManualClock());
  await first.start({
    server: [serverBot('a'), serverBot('b')],
    team: [teamBot('t', { viewerCanManage: true })],
  });
  for (const id of ['a', 'b', 't']) void failureOf(first.roster.updateAgent(id, { description: 'New' }));
  await first.roster.keepUnsent();

  const { roster, connect, listBox, listServer, answer, open, stored } = createTestRoster(
    createManualClock(),
    first.stored,
  );
  await connect();
  listBox([]);
  expect(open('updateOrvoBotAgent')).toEqual([]);
  await listServer([serverBot('a'), serverBot('b', { description: 'Elsewhere' })]);
  expect(await answer('updateOrvoBotAgent', { updatedAtMs: 1 })).toEqual({
    serverId: 's-a',
    description: 'New',
  });
  expect(open('updateOrvoBotAgent')).toEqual([]);
  expect(roster.agentNow('b')?.description).toBe('Elsewhere');
  expect([...stored.keys()].join()).not.toContain('unsent');
});

test('a change stored by a window that closed to the tray is removed once the box has it', async () => {
  const { roster, start, answer, listBox, stored } = createTestRoster(createManualClock());
  const storedKeys = () => [...stored.keys()].join();
  await start({ box: [boxBot('a')] });
  void failureOf(roster.updateAgent('a', { name: 'New' }, { whenUnreachable: 'resend' }));
  await answer('updateAgent', offline());
  await roster.keepUnsent();
  expect(storedKeys()).toContain('unsent');
  listBox([boxBot('a')]);
  await answer('updateAgent');
  expect(storedKeys()).not.toContain('unsent');
});

test('a name and a picture that a connected box failed to take are sent again, one try after the other', async () => {
  const clock = createManualClock();
  const { roster, start, answer, open } = createTestRoster(clock);
  await start({ box: [boxBot('a')], server: [serverBot('s')] });
  void failureOf(roster.updateAgent('a', { name: 'B' }, { whenUnreachable: 'resend' }));
  await answer('updateAgent', offline());
  void roster.setAgentAvatarBytes({ id: 's', pngBase64: '' });
  await answer('updateOrvoBotAgent', { updatedAtMs: 1 });
  await answer('setAgentAvatarBytes', offline());
  // Meanwhile the box is put to sleep.
  const parked = hostRefusal(failureCodes.boxBlocked, 'gateway paused', {
    transportKind: 'box_blocked',
    tambBoxBlockReason: 'away-park',
  });
  for (const reply of [offline(), parked, boxBot('a', { name: 'B' })]) {
    await clock.advance(10_000);
    expect(await answer('updateAgent', reply)).toMatchObject({ id: 'a', profile: { name: 'B' } });
    if (reply instanceof Error) await answer('setAgentAvatarBytes', reply);
  }
  await clock.advance(60_000);
  expect([open('updateAgent'), open('setAgentAvatarBytes')]).toMatchObject([[], [{}]]);
});

test('a teammate’s Bot counts as added once the service has it in the sidebar', async () => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start({ team: [teamBot('t', { isHiddenFromSidebar: true })] });
  for (const isHidden of [false, true]) {
    void roster.setAgentHiddenFromSidebar('t', isHidden);
    expect(open('reportBotCreate')).toEqual([]);
    await answer('setOrvoBotAgentSidebarHidden', { stateUpdatedAt: 5 });
    if (!isHidden)
      expect(await answer('reportBotCreate')).toEqual({ action: 'shared_bot_added', agentId: 't' });
  }
  expect(open('reportBotCreate')).toEqual([]);
});

test('a second choice to hide or show a Bot waits for the first, and is undone if refused', async () => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start({ server: [serverBot('s')] });
  const method = 'setOrvoBotAgentSidebarHidden';
  void failureOf(roster.setAgentHiddenFromSidebar('s', true));
  const second = failureOf(roster.setAgentHiddenFromSidebar('s', false));
  expect(open(method)).toHaveLength(1);
  await answer(method, { stateUpdatedAt: 5 });
  expect(await answer(method, refusal())).toEqual({ agentId: 's', isHidden: false });
  expect([await second, roster.agentNow('s')?.isHiddenFromSidebar]).toEqual([expect.any(Error), true]);
});

test('a Bot hidden while the backend is away stays hidden, and the choice is sent once the backend answers', async () => {
  const clock = createManualClock();
  const { roster, start, answer, open, listServer } = createTestRoster(clock);
  await start({ box: [boxBot('a')], server: [serverBot('s')], team: [teamBot('t')] });
  const method = 'setOrvoBotAgentSidebarHidden';
  const choices = ['a', 's', 't'].map((id) => roster.setAgentHiddenFromSidebar(id, true));
  await answer('setAgentHiddenFromSidebar', offline());
  for (const _ of ['s', 't']) await answer(method, hostRefusal(failureCodes.transport));
  await Promise.all(choices);
  expect(roster.agentNow('s')?.isHiddenFromSidebar).toBe(true);

  await listServer([serverBot('s')]);
  expect(await answer(method, hostRefusal(failureCodes.transport))).toEqual({ agentId: 's', isHidden: true });
  await answer('listOrvoBotTeamAgents', [teamBot('t')]);
  expect(await answer(method, hostRefusal(failureCodes.transport))).toEqual({ agentId: 't', isHidden: true });
  // A backend that lists and doesn't write isn't asked in a loop, and the box isn't woken.
  expect([...open('readServerRoster'), ...open('setAgentHiddenFromSidebar')]).toEqual([]);
  // No list may come for hours, and a restart would lose the choice, so it is also retried after a while.
  await clock.advance(60_000);
  expect(await answer('setAgentHiddenFromSidebar')).toEqual({ id: 'a', isHidden: true });
  expect(open(method)).toHaveLength(2);
});

test('two quick changes of a group are sent in turn, and if the second is refused, the first stays', async () => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  const group = (memberIds: string[]) => boxBot('g', { isGroup: true, memberIds });
  await start({ box: [group(['a'])] });
  const members = () => roster.agentNow('g')?.memberIds;
  void roster.setGroupMembers('g', ['a', 'b']);
  const second = failureOf(roster.setGroupMembers('g', ['a', 'b', 'c']));
  await answer('listAgents', [group(['a'])]);
  expect([members(), open('listAgents').length]).toEqual([['a', 'b', 'c'], 0]);
  await answer('setGroupMembers');
  await answer('listAgents', [group(['a', 'b'])]);
  expect(members()).toEqual(['a', 'b', 'c']);
  await answer('setGroupMembers', refusal());
  expect([members(), await second]).toEqual([['a', 'b'], expect.any(Error)]);
});

test.each(['box', 'server'])(
  'changes that another device makes meanwhile to a group of the %s are kept',
  async (home) => {
    const { roster, start, answer, listServer } = createTestRoster(createManualClock());
    const botOf = home === 'box' ? boxBot : serverBot;
    const listed = (...memberIds: string[]) => [botOf('g', { isGroup: true, memberIds })];
    await start({ [home]: listed('a', 'b') });
    void roster.setGroupMembers('g', ['a', 'mine']);
    if (home === 'box') await answer('listAgents', listed('b', 'theirs'));
    else await listServer(listed('b', 'theirs'));
    expect(await answer('setGroupMembers')).toEqual({ id: 'g', memberAgentIds: ['theirs', 'mine'] });
  },
);

test('members just removed from a group don’t come back when the box has newer news than the server', async () => {
  const { roster, start, answer, listServer, upsert } = createTestRoster(createManualClock());
  const group = (memberIds: string[], updatedAt: number) =>
    serverBot('g', { isGroup: true, memberIds, updatedAt });
  await start({ box: [boxBot('g', { updatedAt: 1 })], server: [group(['a', 'b'], 1)] });
  const members = () => roster.agentNow('g')?.memberIds;
  void roster.setGroupMembers('g', ['a']);
  await listServer([group(['a', 'b'], 1)]);
  await answer('setGroupMembers');
  upsert({ id: 'g', updatedAt: 2 });
  expect(members()).toEqual(['a']);
  await listServer([group(['a', 'c'], 3)]);
  expect(members()).toEqual(['a', 'c']);
});

test('a first approval setting stays when the box reports something else about the Bot', async () => {
  const { roster, start, answer, listServer, upsert } = createTestRoster(createManualClock());
  await start({ box: [boxBot('s', { updatedAt: 1 })], server: [serverBot('s', { updatedAt: 1 })] });
  const mode = () => roster.agentNow('s')?.botAutoReview?.approvalMode;
  void roster.setBotAutoReview('s', { approvalMode: 'read-only' });
  await answer('setBotAutoReview');
  upsert({ id: 's', updatedAt: 2 });
  expect(mode()).toBe('read-only');
  roster.refresh();
  await listServer([serverBot('s', { botAutoReview: { approvalMode: 'default' }, updatedAt: 3 })]);
  expect(mode()).toBe('default');
});

test("news after a server's Bot was marked as read makes it unread again", async () => {
  const { roster, start, answer } = createTestRoster(createManualClock());
  await start({ box: [boxBot('s', { updatedAt: 1 })], server: [serverBot('s', { updatedAt: 1 })] });
  const hear = (stateUpdatedAt: number) =>
    roster.ingestActivity({
      agentId: 's',
      client: {
        hasUnread: true,
        unreadCount: 1,
        unreadThreadCount: 0,
        notificationsEnabled: true,
        notifyOnUpdatesEnabled: true,
        isHiddenFromSidebar: false,
        stateUpdatedAt,
      },
    });
  hear(2);
  void roster.setAgentUnread('s', false);
  await answer('setAgentUnread');
  expect(roster.agentNow('s')?.hasUnread).toBe(false);
  hear(3);
  expect(roster.agentNow('s')?.hasUnread).toBe(true);
});

test("a change of a teammate's group keeps the previous change, which the list doesn't show yet", async () => {
  const { roster, start, answer, listServer } = createTestRoster(createManualClock());
  const group = (...memberAgentIds: string[]) => teamBot('g', { viewerCanManage: true, memberAgentIds });
  await start({ team: [group('a')] });
  void roster.setGroupMembers('g', ['a', 'b']);
  await listServer([]);
  await answer('listOrvoBotTeamAgents', [group('a')]);
  await answer('setGroupMembers');
  await listServer([]);
  void roster.setGroupMembers('g', ['a', 'b', 'c']);
  await listServer([]);
  await answer('listOrvoBotTeamAgents', [group('a', 'b', 'theirs')]);
  expect(await answer('setGroupMembers')).toEqual({ id: 'g', memberAgentIds: ['a', 'b', 'theirs', 'c'] });
});

test("a teammate's Bot is written on the backend alone, and a refusal ends the right to manage it", async () => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start({ team: [teamBot('t', { viewerCanManage: true })] });
  void failureOf(roster.updateAgent('t', { name: 'T' }));
  await answer('updateOrvoBotAgent', refusal(failureCodes.manageRefused));
  expect(roster.agentNow('t')).toMatchObject({ name: 't', viewerCanManage: false });
  expect(open('updateAgent')).toEqual([]);
});

test('after a deletion only the refused Bots come back, and an outdated list revives none', async () => {
  const { roster, start, answer, ids, listServer, listBox } = createTestRoster(createManualClock());
  await start({ box: [boxBot('a'), boxBot('b')], server: [serverBot('s')] });
  const forgotten: string[] = [];
  roster.observeEntries({ onAgentsDeleted: (deleted) => forgotten.push(...deleted) });
  void roster.deleteAgents(['a', 'b', 's']);
  expect(ids()).toEqual([]);
  expect(await answer('deleteAgents', { refusedAgentIds: ['b'] })).toEqual({ ids: ['a', 'b', 's'] });
  expect([ids(), forgotten]).toEqual([['b'], ['a', 's']]);
  await listServer([]);
  listBox([boxBot('b')]);
  roster.refresh();
  await listServer([serverBot('s')]);
  expect(ids()).toEqual(['b']);

  void failureOf(roster.deleteAgents(['b']));
  await answer('deleteAgents', offline());
  expect([ids(), forgotten]).toEqual([['b'], ['a', 's']]);
});

test('a new Bot stays even if its source doesn’t list it yet, and a suggested name goes if it isn’t accepted', async () => {
  const { roster, start, answer, ids, listServer } = createTestRoster(createManualClock());
  await start({});
  void roster.createAgent({ name: '', description: '' });
  await answer('createAgent', { agent: serverBot('s', { name: '' }) });
  await listServer([]);
  expect(ids()).toEqual(['s']);

  void roster.seedConversationNameFromPrompt({ id: 's', prompt: ' Plan my\ntrip ' });
  expect(roster.agentNow('s')).toMatchObject({ name: 'Plan my trip', namedBy: 'app' });
  await answer('seedConversationName', { outcome: 'kept' });
  expect(roster.agentNow('s')?.name).toBe('');
  await listServer([serverBot('s')]);
  roster.refresh();
  await listServer([]);
  expect(ids()).toEqual([]);
});

test('a share is joined once, and shows before the lists have it', async () => {
  const { roster, start, answer, open } = createTestRoster(createManualClock());
  await start({ server: [serverBot('s')] });
  const setPublishedEarly = roster.bindPublished('s');
  const joins = [roster.joinAgentInPlaceShare('s', 7), roster.joinAgentInPlaceShare('s', 7)];
  for (const _ of joins) await answer('readOrvoBotAgentInPlaceShare', { kind: 'running' });
  expect(open('awaitOrvoBotAgentInPlaceShare')).toHaveLength(1);
  await answer('awaitOrvoBotAgentInPlaceShare', { kind: 'shared' });
  setPublishedEarly(true);
  expect(roster.agentNow('s')).toMatchObject({
    visibility: 'team',
    teamId: 7,
    published: false,
    isAccessOwnerOnly: true,
  });
  expect(await roster.joinAgentInPlaceShare('s', 7)).toEqual({ kind: 'idle' });
});

test.each([
  ['addGroupPeople', 'addOrvoBotRoomPeople', [7], true],
  ['addGroupPeople', 'addOrvoBotRoomPeople', [], false],
  ['removeGroupPeople', 'removeOrvoBotRoomPeople', [], true],
  ['removeGroupPeople', 'removeOrvoBotRoomPeople', [7], false],
] as const)(
  '%s without an answer from %s checks who is in the group: %j',
  async (write, method, ids, isDone) => {
    const { roster, start, answer, open, listServer } = createTestRoster(createManualClock());
    await start({ server: [serverBot('g', { isGroup: true })] });
    const failure = failureOf(roster[write]({ id: 'g', userIds: [7] }));
    await answer(method, offline());
    await listServer([serverBot('g', { people: ids.map((userId) => ({ userId })) })]);
    await answer('listOrvoBotTeamAgents', []);
    expect((await failure) === null).toBe(isDone);
    expect(open(method)).toEqual([]);
  },
);

test('a rename under way when the app quits is kept, even if the coordinator ends before the page', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  ada.answers.updateAgent = () => new Promise(() => {});
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.roster.agentNow('bot-of-ada'));
  const renaming = failureOf(
    client.roster.updateAgent('bot-of-ada', { name: 'New' }, { whenUnreachable: 'resend' }),
  );
  await vi.waitUntil(() => ada.calls.includes('updateAgent'));
  ada.die();
  await renaming;
  await client.roster.keepUnsent();
  expect([...host.stored.keys()].join()).toContain('unsent-bot-settings');
});

test('a rename under way when the account changes reaches the box once that account is back', async () => {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  ada.answers.updateAgent = () => new Promise(() => {});
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.roster.agentNow('bot-of-ada'));
  void failureOf(client.roster.updateAgent('bot-of-ada', { name: 'New' }));
  await vi.waitUntil(() => ada.calls.includes('updateAgent'));
  host.signIn('bob');
  await vi.waitUntil(() => client.roster.agentNow('bot-of-bob'));
  const updateAgent = vi.fn();
  Object.assign(ada.answers, { updateAgent });
  host.signIn('ada');
  await vi.waitUntil(() => updateAgent.mock.lastCall);
  expect(updateAgent).toHaveBeenCalledWith(
    expect.objectContaining({ id: 'bot-of-ada', profile: { name: 'New' } }),
  );
});
