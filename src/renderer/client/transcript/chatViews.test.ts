import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createConversation, createTestTranscripts, messageAt, textsOf } from './testing/testTranscripts.ts';

const thread = { sessionId: 'task:t' };

/** A conversation of which somebody follows the main chat and the thread `t`. */
async function open(begun: object[], later = 0, offersThreads = () => true) {
  const app = createTestTranscripts(createManualClock(), undefined, { offersThreads });
  const source = createConversation('b', 0);
  for (const fields of begun) source.append(fields);
  for (let count = 0; count < later; count++) source.append();
  const counts = { main: 0, thread: 0 };
  const chats = { main: app.store.snapshotsFor('b'), thread: app.store.snapshotsFor('b', thread) };
  chats.main.subscribe(() => counts.main++);
  chats.thread.subscribe(() => counts.thread++);
  await app.answerAll(source);
  const shown = () => [textsOf(chats.main.get().entries), textsOf(chats.thread.get().entries)];
  const change = (event: ReturnType<typeof source.append>) => {
    const before = { ...counts };
    app.store.ingestEvent(event);
    return { main: counts.main - before.main, thread: counts.thread - before.thread };
  };
  return { ...app, source, chats, shown, change };
}

const said = (content: string, fields: object = {}) => ({
  kind: 'send-message',
  message: { type: 'text', content },
  ...fields,
});
const app = { kind: 'mcp-app', resourceUri: 'ui://x', serverIdentifier: 'x' };
const file = { kind: 'user-attachment', file_path: '/f' };
const event = { kind: 'event', event: { type: 'automation-changed' } };

test.each<[string, object[], main: string, thread: string]>([
  ['an entry that names it', [{}, { taskId: 't' }, { taskId: 'other' }], 'e1', 'e2'],
  ['an entry whose id names it', [{}, { id: 't/e2' }], 'e1', 't/e2'],
  ['files of its prompts', [{ ...file, batchId: 'p' }, { batchId: 'p', taskId: 't' }, file], 'e3', 'e1 e2'],
  [
    'tool calls of its answers',
    [app, event, said('a', { taskId: 't' }), app, said('b')],
    'e2 e4 e5',
    'e1 e3',
  ],
  ['no tool call before a prompt', [app, { taskId: 't' }], 'e1', 'e2'],
  ['no event that tells of it', [{ ...event, taskId: 't' }], 'e1', ''],
])('a thread has %s, and the main chat the rest', async (_, entries, main, ofThread) => {
  const idsOf = (all: readonly TranscriptEntry[]) => all.map(({ id }) => id).join(' ');
  // With later entries, they lie before the loaded window, or across its border.
  for (const later of [0, 58, 59]) {
    const { chats, source, answerAll, store } = await open(entries, later);
    while (chats.main.get().hasOlder)
      await Promise.all([chats.main.get().loadOlder('scroll'), answerAll(source)]);
    expect(idsOf(chats.thread.get().entries)).toBe(ofThread);
    for (const { id } of chats.thread.get().entries) expect(store.findEntrySessionId('b', id)).toBe('task:t');
    expect(idsOf(chats.main.get().entries.filter(({ seq = 0 }) => seq <= entries.length))).toBe(main);
  }
});

test('both chats share one read, and each hears only of its own entries', async () => {
  const { source, reads, chats, change, shown, store } = await open([{}, { taskId: 't' }]);
  const { main } = chats;
  const before = main.get();
  expect(change(source.append({ taskId: 't' }))).toEqual({ main: 0, thread: 1 });
  const entry = { ...messageAt(3, 'edited'), taskId: 't' };
  expect(change(source.event({ type: 'updated', entry }))).toEqual({ main: 0, thread: 1 });
  expect(main.get()).toBe(before);
  expect(change(source.append())).toEqual({ main: 1, thread: 0 });
  await store.hydrateFromOpen('b', () => Promise.reject(new Error('read again')), thread);
  expect([...shown(), reads.length]).toEqual(['m1 m4', 'm2 edited', 0]);
});

test('a message written in a thread shows there at once, and only once after its echo', async () => {
  const { source, store, shown, change } = await open([{}]);
  const entries = [{ id: 'optimistic', kind: 'message', content: 'mine' } as const];
  store.insertOptimistic('b', { nonce: 'n', entries, state: { kind: 'waiting' } as never }, thread);
  expect(shown()).toEqual(['m1', 'mine']);
  change(source.append({ clientNonce: 'n', taskId: 't' }));
  expect(shown()).toEqual(['m1', 'm2']);
  expect(store.findEntrySessionId('b', 'e2')).toBe('task:t');
});

test('the main chat shows all that is said while no threads are offered', async () => {
  let isOffered = false;
  const { store, source, change, shown } = await open([{}, { taskId: 't' }], 0, () => isOffered);
  const appended: string[] = [];
  const ignore = () => {};
  store.listenToEntries('b', {
    onAppended: ({ id }) => appended.push(id),
    onRemoved: ignore,
    onBaseline: ignore,
  });
  expect(change(source.append({ taskId: 't' }))).toEqual({ main: 1, thread: 1 });
  expect([...shown(), store.findEntrySessionId('b', 'e3')]).toEqual(['m1 m2 m3', 'm2 m3', '']);
  isOffered = true;
  store.noteThreadsOffered();
  change(source.append({ taskId: 't' }));
  expect([...shown(), store.findEntrySessionId('b', 'e3')]).toEqual(['m1', 'm2 m3 m4', 'task:t']);
  isOffered = false;
  store.noteThreadsOffered();
  expect(shown()).toEqual(['m1 m2 m3 m4', 'm2 m3 m4']);
  expect(appended).toEqual(['e3']);
});

test.each([
  ['that is empty', {}, 50],
  ['with newer words', { taskId: 't' }, 5],
])(
  'a thread %s searches far back, pauses, and finds its entries when asked to go on',
  async (_, newest, most) => {
    const { source, chats, answerAll, shown, change } = await open([{ taskId: 't' }], 3_200);
    const view = () => chats.thread.get();
    const load = () => Promise.all([view().loadOlder('scroll'), answerAll(source)]);
    const search = async () => {
      for (let pages = 0; ; pages++) {
        if (view().isSearchPaused || !view().hasOlder) return pages;
        await load();
      }
    };
    expect(view()).toMatchObject({ read: { status: 'loading' }, loadState: 'ready' });
    change(source.append(newest));
    const before = shown()[1];
    expect(await search()).toBe(most);
    expect([shown()[1], view().read.status]).toEqual([before, before ? 'ready' : 'empty']);
    await load();
    expect(view().isSearchPaused).toBe(false);
    await search();
    expect(shown()[1]).toBe(`m1 ${before}`.trim());
  },
);
