import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { hostRefusal, transportFailure } from '../transport/failures.ts';
import type { ActivityRow } from './activityTracker.ts';
import { createConversation, createTestTranscripts, textsOf } from './testing/testTranscripts.ts';

const offline = () => transportFailure('getAgentTranscriptTail', 'offline', 'network');
const rowOf = (id: string, newestEntryId: string): ActivityRow => ({
  id,
  newestEntryId,
  isActive: false,
  updatedAt: 1,
  hasUnread: false,
  lastMessageId: null,
  lastEntry: null,
});

async function open(length = 2, disk?: Map<string, string>) {
  const app = createTestTranscripts(createManualClock(), disk);
  const source = createConversation('b', length);
  await app.store.hydrateFromOpen('b', async (read) => source.page(read));
  const snapshot = () => app.store.snapshotsFor('b').get();
  const loadOlder = () => Promise.all([snapshot().loadOlder('scroll'), app.answerAll(source)]);
  return { ...app, source, snapshot, loadOlder, shown: () => textsOf(snapshot().entries) };
}

test('an answer grows in its place and loses the fields that it no longer has; a repeat changes nothing', async () => {
  const { store, source, snapshot, shown } = await open();
  const began = source.append({ isStreaming: true });
  store.ingestEvent(began);
  store.ingestEvent(source.update(3, 'Morning'));
  const before = snapshot();
  store.ingestEvent(began);
  expect(snapshot()).toBe(before);
  expect(shown()).toBe('m1 m2 Morning');
  expect(before.entries.at(-1)).not.toHaveProperty('isStreaming');
});

test('only the malformed entry or event is refused, without a new read', async () => {
  const { store, source, reads, shown } = await open();
  const broken = { id: 'x', kind: 'message', content: 7 };
  store.ingestEvent(source.event({ type: 'appended', entry: broken }));
  store.ingestEvent(source.event({ type: 'shuffled' }));
  store.ingestEvent({ type: 'cleared', ordered: { replicaKey: 'transcript:b', sequence: 'next' } });
  store.ingestEvent({ type: 'snapshot', activeAgentId: 'b', entries: 'none' });
  store.ingestEvent(source.append());
  expect([shown(), reads.length]).toEqual(['m1 m2 m3', 0]);
  await store.hydrateFromOpen('b', async (read) => {
    const page = source.page(read);
    return { ...page, entries: [broken, ...page.entries, {}] };
  });
  expect(shown()).toBe('m1 m2 m3');
});

test('pages, a long run of events and a gap leave every entry in its place, with its object', async () => {
  const { store, source, snapshot, loadOlder, answerAll } = await open(130);
  while (snapshot().hasOlder) await loadOlder();
  const loaded = snapshot().entries;
  for (let count = 0; count < 500; count++) store.ingestEvent(source.append());
  store.ingestEvent(source.update(140, 'edited'));
  store.ingestEvent(source.remove(150));
  store.ingestEvent(source.event({ type: 'appended', entry: loaded[0] }));
  const newest = snapshot().entries.at(-1);
  source.append();
  store.ingestEvent(source.append());
  await answerAll(source);
  expect(snapshot()).toMatchObject({ entries: source.entries(), hasOlder: false, landedOlderPages: 2 });
  expect(loaded.every((entry, index) => snapshot().entries[index] === entry)).toBe(true);
  expect(snapshot().entries.at(-3)).toBe(newest);
});

test('older pages are read again after lost events, without losing what changes meanwhile', async () => {
  const { store, source, snapshot, reads, clock, loadOlder, answerAll } = await open(250);
  while (snapshot().hasOlder) await loadOlder();
  const untouched = snapshot().entries[5];
  source.update(40, 'edited');
  source.remove(41);
  source.update(170, 'edited');
  store.noteReconnect();
  const tail = reads.shift()!;
  tail.answer(source.page(tail.read));
  await clock.advance(0);
  const early = reads.shift()!;
  const page = source.page(early.read);
  store.ingestEvent(source.update(180, 'later'));
  early.answer(page);
  await clock.advance(0);
  reads.shift()!.fail(offline());
  await clock.advance(5_000);
  await answerAll(source);
  expect(snapshot().entries).toEqual(source.entries());
  expect(snapshot().entries[5]).toBe(untouched);

  store.noteReconnect();
  const inStep = vi.fn(source.page);
  await answerAll({ page: inStep });
  expect(inStep).toHaveBeenCalledTimes(1);
});

test('older pages aren’t reread from a source that can’t, or mixed with pages of another run', async () => {
  const { store, source, reads, clock, loadOlder } = await open(130);
  await loadOlder();
  const confirm = async () => {
    source.update(40, 'edited');
    store.noteReconnect();
    const tail = reads.shift()!;
    tail.answer(source.page(tail.read));
    await clock.advance(0);
    return reads.shift()!;
  };
  (await confirm()).fail(hostRefusal('source/capability-unavailable'));
  await clock.advance(300_000);
  expect(reads).toEqual([]);
  const early = await confirm();
  source.restart();
  early.answer(source.page(early.read));
  await clock.advance(0);
  expect(reads.map(({ read }) => read.beforeSeq)).toEqual([undefined]);
});

test('an older page takes in what changed while it was on its way, unless events were missed', async () => {
  const { store, source, snapshot, reads, clock, answerAll } = await open(130);
  const turnPage = async (meanwhile: () => void) => {
    void snapshot().loadOlder('scroll');
    const held = reads.shift()!;
    const page = source.page(held.read);
    meanwhile();
    held.answer(page);
    await clock.advance(0);
    await answerAll(source);
  };
  await turnPage(() => store.noteReconnect());
  expect(snapshot()).toMatchObject({
    entries: { length: 60 },
    discardedOlderReads: 1,
    isLoadingOlder: false,
  });
  await turnPage(() => store.ingestEvent(source.remove(20)));
  expect(snapshot().entries).toEqual(source.entries().slice(10));
});

test.each([
  ['can be asked for again', offline(), { isOlderPageFailed: true, hasOlder: true }],
  [
    'ends paging',
    hostRefusal('source/capability-unavailable'),
    { isOlderPageFailed: false, hasOlder: false },
  ],
])('a failed older page %s', async (_, error, facts) => {
  const { store, snapshot, reads } = await open(130);
  const loading = snapshot().loadOlder('scroll');
  reads[0]?.fail(error);
  await loading;
  expect(snapshot()).toMatchObject({ ...facts, read: { status: 'ready' } });
  store.noteReconnect();
  expect(snapshot()).toMatchObject({ ...facts, isOlderPageFailed: false });
});

test.each(Array.from({ length: 40 }, (_, seed) => seed + 1))(
  'the transcript agrees with its source after lost, repeated and late events and reads (seed %i)',
  async (seed) => {
    const { store, source, snapshot, reads, clock, loadOlder, answerAll } = await open(seed % 2 ? 5 : 150);
    while (snapshot().hasOlder) await loadOlder();
    let state = seed * 7919;
    const random = (below: number) => (state = (state * 48_271) % 2_147_483_647) % below;
    const onTheWay: (() => void)[] = [];
    const anySeq = () => source.entries()[random(source.entries().length || 1)]?.seq;
    const change = () => {
      const [dice, seq] = [random(20), anySeq()];
      if (dice === 0) return source.clear();
      if (seq === undefined || dice < 9) return source.append();
      return dice < 16 ? source.update(seq, `v${state}`) : source.remove(seq);
    };
    const emit = (copies: number) => () => {
      const event = change();
      for (let copy = 0; copy < copies; copy++) onTheWay.push(() => store.ingestEvent(event));
    };
    const serve = () => {
      const held = reads.shift();
      if (!held) return;
      const page = source.page(held.read);
      onTheWay.push(random(4) === 0 ? () => held.fail(offline()) : () => held.answer(page));
    };
    const deliver = () => onTheWay.splice(random(3), 1)[0]?.();
    const steps = [emit(0), emit(1), emit(1), emit(2), serve, serve, deliver, deliver, deliver, deliver];
    const rare = [source.restart, () => store.refresh('b'), () => store.noteReconnect()];
    for (let step = 0; step < 200; step++) {
      (random(12) === 0 ? rare[random(rare.length)] : steps[random(steps.length)])?.();
      await clock.advance(100);
      expect(new Set(snapshot().entries.map(({ id }) => id)).size).toBe(snapshot().entries.length);
    }
    for (const arrive of onTheWay) arrive();
    store.ingestEvent(source.append());
    for (let round = 0; round < 3; round++) {
      await answerAll(source);
      await clock.advance(60_000);
    }
    while (snapshot().hasOlder) await loadOlder();
    expect(snapshot().read).toEqual({ status: 'ready', value: source.entries() });
  },
);

test('rows stay through failed reads, which repeat without waking the box; the person’s retry wakes it', async () => {
  const { store, source, snapshot, reads, clock, answerAll } = await open();
  store.noteReconnect();
  reads[0]?.fail(offline());
  await clock.advance(0);
  expect(snapshot().read).toMatchObject({ status: 'failed', previous: { length: 2 } });
  expect(reads).toHaveLength(1);
  await clock.advance(2_000);
  store.retry('b');
  expect(reads.map(({ demand }) => demand)).toEqual(['background', 'background', 'person']);
  await answerAll(source);
  expect(snapshot().read.status).toBe('ready');
});

test('a source that stays behind is not read in a tight loop', async () => {
  const { store, source, answerAll } = await open();
  const old = source.page({ id: 'b', limit: 60 });
  store.ingestEvent(source.append());
  store.noteReconnect();
  const page = vi.fn(() => old);
  await answerAll({ page });
  expect(page.mock.calls.length).toBeLessThan(5);
});

test('the feed hears each thing once and in order, also of a parked conversation, which reads nothing', async () => {
  const { store, source, reads, answerAll } = await open();
  const heard: string[] = [];
  store.observeEntriesFeed({
    onBaseline: ({ agentId }) => heard.push(`baseline ${agentId}`),
    onAppended: ({ entry, arrival }) => heard.push(`+${entry.id} ${arrival}`),
    onUpdated: ({ before, after }) => heard.push(textsOf([before!, after])),
    onCleared: (_, sessionId, entryIds) => heard.push(`cleared ${sessionId}${[...entryIds].join(',')}`),
    onInvalidated: ({ entryIds }) => heard.push(`-${[...entryIds].join(',')}`),
  });
  store.ingestEvent({ ...source.append(), replay: true });
  store.ingestEvent(source.update(3, 'new'));
  store.ingestEvent(source.remove(1));
  expect(heard.splice(0)).toEqual(['+e3 undefined', 'm3 new', '-e1']);

  await store.hydrateFromOpen('c', async (read) => createConversation('c', 0).page(read));
  source.remove(2);
  const afterGap = source.append();
  store.ingestEvent(afterGap);
  store.ingestEvent(afterGap);
  store.noteRosterActivity([rowOf('b', 'e3')]);
  store.noteRosterActivity([{ ...rowOf('c', 'e0'), isActive: true }, rowOf('b', 'e4')]);
  expect([heard.splice(0), reads]).toEqual([['baseline c', '+e4 live'], []]);

  store.snapshotsFor('b').subscribe(() => {});
  await answerAll(source);
  store.ingestEvent(source.clear());
  expect(heard).toEqual(['baseline b', '-e2', 'cleared e3,e4', '-e3,e4']);
});

test('roster news causes a read of the open conversation only if its newest entry is missing', async () => {
  const { store, reads } = await open();
  for (const newest of ['e0', 'e2']) store.noteRosterActivity([rowOf('b', newest)]);
  expect(reads).toHaveLength(0);
  store.noteRosterActivity([rowOf('b', 'e3')]);
  expect(reads).toHaveLength(1);
});

test('a reread entry is patched in place, and a read that began before it does not undo that', async () => {
  const { store, source, reads, clock, shown } = await open();
  store.refresh('b');
  const early = reads.shift()!;
  const old = source.page(early.read);
  source.entries()[0] = { id: 'e1', seq: 1, kind: 'message', content: 'patched' };
  const rereading = store.rereadEntry('b', 'e1');
  reads[0]?.answer(source.page(reads[0].read));
  await rereading;
  early.answer(old);
  await clock.advance(0);
  expect(shown()).toBe('patched m2');
});

test('only the chats opened last stay loaded, each trimmed to its newest entries', async () => {
  const { store, snapshot, loadOlder } = await open(200);
  await loadOlder();
  const openAnother = (id: string) =>
    store.hydrateFromOpen(id, async (read) => createConversation(id, 1).page(read));
  await openAnother('c');
  expect(snapshot()).toMatchObject({ entries: { length: 60 }, hasOlder: true });
  for (let count = 0; count < 30; count++) await openAnother(`c${count}`);
  expect(snapshot()).toMatchObject({ entries: [], loadState: 'loading' });
});

test('after a change of account nothing arrives, is stored or is read for the one before', async () => {
  const disk = new Map<string, string>();
  const { store, source, snapshot, reads, clock, ask, answerAll } = await open(130, disk);
  await clock.advance(1_000);
  store.snapshotsFor('b').subscribe(() => {});
  store.ingestEvent(source.append({ content: 'unwritten' }));
  const inFlight = [
    store.hydrateFromOpen('b', ask),
    snapshot().loadOlder('scroll'),
    store.rereadEntry('b', 'e130'),
  ];
  store.noteReconnect();
  store.reset();
  await store.restore('bob', { selectedAgentId: 'b' });
  const asked = reads.length;
  const page = vi.fn(source.page);
  await answerAll({ page });
  await Promise.all(inFlight);
  store.noteReconnect();
  await clock.advance(120_000);
  expect([snapshot().entries, reads, page.mock.calls.length]).toEqual([[], [], asked]);
  expect([...disk.keys()].filter((key) => !key.startsWith('account/ada/'))).toEqual([]);
});
