import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openLastWrites } from '../../persistence/lastWrites.ts';
import { createSliceRegistry } from '../../persistence/sliceRegistry.ts';
import { storageOver, storeOver } from '../../testing/storedTexts.ts';
import { type ComposerDraft, joinDrafts } from './composerDraft.ts';
import { createDraftsStore } from './draftsStore.ts';
import { parseDraftSlot } from './storedDraft.ts';

const root = 'account/ada/composer-drafts';
const draftOf = (prompt: string, more?: Partial<ComposerDraft>) => ({ prompt, attachments: [], ...more });
const slotOf = (prompt: string) => ({ draft: draftOf(prompt), draftId: prompt });
const envelope = (value: unknown, schemaVersion = 1) => JSON.stringify({ schemaVersion, value });

function openDrafts(stored = new Map<string, string>()) {
  const clock = createManualClock();
  const disk = { failing: '', writes: 0, isSilent: false, isLate: Promise.resolve() };
  const page = new EventTarget();
  const lastWrites = openLastWrites(storageOver(new Map()), page);
  const write = async (key: string, text: string) => {
    if (key === disk.failing) throw new Error('ENOSPC');
    disk.writes++;
    await disk.isLate;
    stored.set(key, text);
    if (disk.isSilent) await new Promise(() => {});
  };
  const store = {
    ...storeOver(stored),
    write: (key: string, text: string) => lastWrites.keep(key, text, () => write(key, text)),
  };
  const registry = createSliceRegistry({ store, report() {} });
  const drafts = createDraftsStore({ registry, clock, resolveReplySessionId: () => '' });
  onTestFinished(drafts.dispose);
  return {
    drafts,
    page,
    stored,
    disk,
    clock,
    draftIn: (slotKey: string) => drafts.snapshotsFor(slotKey).get().draft,
  };
}

test('typing is written once after a pause, and stays with its author through a change of account', async () => {
  const { drafts, disk, clock, draftIn } = openDrafts();
  await drafts.restore('ada');
  for (const prompt of ['H', 'Ha', 'Half']) drafts.setDraftText('bot', { prompt });
  await clock.advance(400);
  await drafts.settled();
  expect(disk.writes).toBe(1);

  drafts.setDraftText('bot', { prompt: 'Half a thought' });
  drafts.reset();
  await drafts.restore('bob');
  expect(draftIn('bot')).toBeNull();
  await drafts.updateAccountDraft({
    accountSlot: 'ada',
    slotKey: 'bot',
    update: (draft) => draftOf(`${draft?.prompt}, dictated`),
  });
  expect(draftIn('bot')).toBeNull();
  drafts.reset();
  await drafts.restore('ada');
  expect(draftIn('bot')?.prompt).toBe('Half a thought, dictated');
});

test('a page that closes loses no typed word, even while an earlier write is under way', async () => {
  const { drafts, page, disk, stored, clock } = openDrafts();
  await drafts.restore('ada');
  disk.isSilent = true;
  drafts.setDraftText('bot', { prompt: 'Half' });
  await clock.advance(400);
  drafts.setDraftText('bot', { prompt: 'Half a thought' });
  page.dispatchEvent(new Event('pagehide'));
  drafts.commitTyping();
  await vi.waitFor(() => expect(stored.get(`${root}/bot`)).toContain('Half a thought'));
});

test('an edit during the restore wins, and an update waits for what was stored', async () => {
  const { drafts, draftIn } = openDrafts(
    new Map(['a', 'b'].map((key) => [`${root}/${key}`, envelope(slotOf('old'))])),
  );
  const restored = drafts.restore('ada');
  drafts.setDraft('a', draftOf('new'));
  await drafts.updateAccountDraft({
    accountSlot: 'ada',
    slotKey: 'b',
    update: (draft) => draftOf(`${draft?.prompt}er`),
  });
  await restored;
  expect([draftIn('a')?.prompt, draftIn('b')?.prompt]).toEqual(['new', 'older']);
});

test('all windows share one draft, and a sent prompt leaves it everywhere', async () => {
  const main = openDrafts();
  await main.drafts.restore('ada');
  main.drafts.setDraftText('bot', { prompt: 'Order' });
  // It opens before the typing is stored.
  const popout = openDrafts(main.stored);
  await popout.drafts.restore('ada');
  await vi.waitFor(() => expect(popout.draftIn('bot')?.prompt).toBe('Order'));
  popout.drafts.setDraftText('bot', { prompt: 'Order it' });
  await vi.waitFor(() => expect(main.draftIn('bot')?.prompt).toBe('Order it'));

  const kept = vi.fn(async () => {});
  await main.drafts.handOver('bot', main.draftIn('bot')!, 'sent', kept);
  await vi.waitFor(() => expect(popout.draftIn('bot')).toBeNull());
  await Promise.all([main.clock.advance(400), popout.clock.advance(400)]);
  await Promise.all([main.drafts.settled(), popout.drafts.settled()]);
  expect([kept.mock.calls.length, main.draftIn('bot'), main.stored.size]).toEqual([1, null, 0]);
});

async function openTwoWindows() {
  const main = openDrafts();
  const popout = openDrafts(main.stored);
  const windows = [main, popout];
  await Promise.all(windows.map(({ drafts }) => drafts.restore('ada')));
  return {
    main,
    popout,
    rest: () => Promise.all(windows.map(({ clock }) => clock.advance(3000))),
    shown: () => windows.map(({ drafts }) => drafts.snapshotsFor('bot').get()),
  };
}

test('of changes in two windows the last one stays stored, even if an earlier one is written after it', async () => {
  const { main, popout, rest, shown } = await openTwoWindows();
  const late = Promise.withResolvers<void>();
  popout.disk.isLate = late.promise;
  popout.drafts.setDraft('bot', draftOf('Earlier'));
  await vi.waitFor(() => expect(shown()[0]?.draft?.prompt).toBe('Earlier'));
  main.drafts.setDraft('bot', draftOf('Last'));
  await main.drafts.settled();
  late.resolve();
  await vi.waitFor(() => expect(shown()[1]?.draft?.prompt).toBe('Last'));
  await rest();
  await Promise.all([main.drafts.settled(), popout.drafts.settled()]);
  expect(main.stored.get(`${root}/bot`)).toContain('Last');
});

test('a prompt on its way into the journal stays in the storage while another window stores other drafts', async () => {
  const { main, popout, shown } = await openTwoWindows();
  const sent = draftOf('Sent');
  popout.drafts.setDraft('bot', sent);
  await vi.waitFor(() => expect(shown()[0]?.draft?.prompt).toBe('Sent'));
  const journaled = Promise.withResolvers<void>();
  const handedOver = popout.drafts.handOver('bot', sent, 'sent', () => journaled.promise);
  await vi.waitFor(() => expect(shown()[0]?.draft).toBeNull());
  main.drafts.setDraft('other', draftOf('Other'));
  await main.drafts.settled();
  expect(main.stored.get(`${root}/bot`)).toContain('Sent');
  journaled.resolve();
  await handedOver;
});

test('a prompt that comes back while another window sends the next one is lost in neither', async () => {
  const { main, popout, rest, shown } = await openTwoWindows();
  const next = draftOf('Next');
  popout.drafts.setDraft('bot', next);
  const sent = popout.drafts.handOver('bot', next, 'next', async () => {});
  const to = { accountSlot: 'ada', slotKey: 'bot' };
  await Promise.all([sent, main.drafts.giveBack(to, draftOf('Refused'), { draftId: 'refused' })]);
  await vi.waitFor(async () => {
    await rest();
    expect(shown().map(({ draft }) => draft?.prompt)).toEqual(['Refused', 'Refused']);
  });
  await vi.waitFor(() => expect(main.stored.get(`${root}/bot`)).toContain('Refused'));
});

const fileOf = (path: string) => draftOf('', { attachments: [{ path, name: path }] });

test.each([
  ['words', draftOf('One'), draftOf('Two')],
  ['files', fileOf('/one'), fileOf('/two')],
])(
  '%s returned beside the same draft in two windows at once all appear exactly once',
  async (_, one, two) => {
    const { main, popout, shown } = await openTwoWindows();
    main.drafts.setDraft('bot', draftOf('Typed'));
    await vi.waitFor(() => expect(shown()[1]?.draft?.prompt).toBe('Typed'));
    const to = { accountSlot: 'ada', slotKey: 'bot' };
    await Promise.all([main.drafts.giveBack(to, one), popout.drafts.giveBack(to, two)]);
    await vi.waitFor(() => expect(shown()[0]?.recovery).toEqual(two));
    await main.clock.advance(3000);
    const both = joinDrafts(two, one);
    await vi.waitFor(() => expect(shown()[1]?.recovery).toEqual(both));
    // Until now, the pop-out didn't know whether its own part had been lost.
    await popout.clock.advance(3000);
    expect(shown().map(({ recovery }) => recovery)).toEqual([both, both]);
  },
);

test.each([
  ['as it is refused, begins the next one', { isRefused: true }, 0, true],
  ['long after it was refused, belongs to it', { isRefused: true }, 2000, false],
  ['as the user takes it back, belongs to it', {}, 0, false],
])('what is typed into a prompt %s', async (_, how, pauseMs, isNext) => {
  const { drafts, clock } = openDrafts();
  await drafts.restore('ada');
  await drafts.giveBack({ accountSlot: 'ada', slotKey: 'bot' }, draftOf('Back'), undefined, how);
  await clock.advance(pauseMs);
  expect(drafts.writeBeside('bot', 'N')).toBe(isNext);
  expect(drafts.snapshotsFor('bot').get()).toEqual(
    isNext ? { draft: draftOf('N'), recovery: draftOf('Back') } : { draft: draftOf('Back'), recovery: null },
  );
});

test('a prompt that comes back while another window empties the draft is there once', async () => {
  const { main, popout, rest, shown } = await openTwoWindows();
  const returned = main.drafts.giveBack({ accountSlot: 'ada', slotKey: 'bot' }, draftOf('Back'));
  popout.drafts.clearDraft('bot');
  await returned;
  await vi.waitFor(() => expect(shown()[1]?.draft?.prompt).toBe('Back'));
  await rest();
  expect(shown().map(({ recovery }) => recovery)).toEqual([null, null]);
});

test('the older layout is deleted only once all of it is moved, and emptied drafts don’t come back', async () => {
  const { drafts, stored, disk, draftIn } = openDrafts(
    new Map([
      [root, envelope({ moved: slotOf('moved'), emptied: slotOf('stale'), newer: slotOf('stale') })],
      [`${root}/emptied`, envelope([])],
      [`${root}/newer`, envelope('of a later version', 9)],
      [`${root}/damaged`, '{'],
    ]),
  );
  disk.failing = `${root}/moved`;
  await drafts.restore('ada');
  await drafts.settled();
  expect(['moved', 'emptied', 'newer'].map((key) => draftIn(key)?.prompt)).toEqual([
    'moved',
    undefined,
    undefined,
  ]);
  expect([stored.has(root), stored.has(`${root}/emptied`)]).toEqual([true, true]);

  disk.failing = '';
  drafts.setDraft('moved', draftOf('moved on'));
  await drafts.settled();
  expect([...stored.keys()].sort()).toEqual([`${root}/moved`, `${root}/newer`]);
});

test('a draft that couldn’t be written is written once there is room, and at the latest when the page goes', async () => {
  const { drafts, stored, disk, clock } = openDrafts();
  await drafts.restore('ada');
  for (const [slotKey, waitForRoom] of [
    ['bot', () => clock.advance(2000)],
    ['other', drafts.commitTyping],
  ] as const) {
    disk.failing = `${root}/${slotKey}`;
    drafts.setDraft(slotKey, draftOf('kept'));
    await drafts.settled();
    disk.failing = '';
    await waitForRoom();
    await drafts.settled();
    expect(stored.get(`${root}/${slotKey}`)).toContain('kept');
  }
});

test('a sent draft is cleared only if it hasn’t changed, and a reply target only when its entry is gone', async () => {
  const { drafts, draftIn } = openDrafts();
  await drafts.restore('ada');
  drafts.setDraft('bot', draftOf('sent'));
  const sent = drafts.identifyDraft({ agentId: 'bot', draft: draftOf('sent') })!;
  drafts.setDraft('bot', draftOf('sent', { replyToId: 'e1' }));
  drafts.clearDraftIfCurrent(sent);
  expect(draftIn('bot')).toEqual(draftOf('', { replyToId: 'e1', replySessionId: '' }));

  drafts.setDraftText('bot', { prompt: 'next' });
  drafts.clearDraftIfCurrent(sent);
  drafts.reconcileReplyTargets('bot', { sessionId: 'another', presentIds: new Set() });
  expect(draftIn('bot')).toMatchObject({ prompt: 'next', replyToId: 'e1' });
  drafts.invalidateReplyTargets('bot', { sessionId: '', entryIds: new Set(['e1']) });
  expect(draftIn('bot')).toEqual(draftOf('next'));
});

test.each([
  null,
  'text',
  { draftId: 'id' },
  { draft: { prompt: 'x' } },
  { draft: draftOf('x'), draftId: '' },
])('a stored slot of %j is rejected', (value) => expect(parseDraftSlot(value)).toBeNull());
