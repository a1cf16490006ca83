import { createManualClock } from '../src/foundation/timing/testing/manualClock.ts';
import {
  createConversation,
  createTestTranscripts,
  messageAt,
} from '../src/renderer/client/transcript/testing/testTranscripts.ts';
import { checkRatio } from './ratio.ts';

const ANSWERS = 20;
const UPDATES_PER_ANSWER = 50;

/**
 * The time from an event to the snapshot in a reader's hands, while answers grow at the end of a conversation. With
 * threads, every other entry is in one of them, and the answers are in the one that the reader has open.
 */
async function foldMicroseconds(length: number, threads = 0): Promise<number> {
  const { store } = createTestTranscripts(createManualClock());
  const source = createConversation('b', 0);
  for (let seq = 1; seq <= length; seq++)
    source.append(threads > 0 && seq % 2 === 0 ? { taskId: `t${(seq / 2) % threads}` } : {});
  const open = threads > 0 ? { taskId: 't1' } : {};
  const snapshots = store.snapshotsFor('b', threads > 0 ? { sessionId: 'task:t1' } : {});
  if (threads > 0) store.snapshotsFor('b').subscribe(() => {});
  let shown = snapshots.get();
  snapshots.subscribe(() => (shown = snapshots.get()));
  store.observeEntriesFeed({ onUpdated() {} });
  await store.hydrateFromOpen('b', async (read) => source.page({ ...read, limit: length }));
  store.ingestEvent(source.append(open));
  const loaded = shown.entries;

  const events = Array.from({ length: ANSWERS }, (_, answer) => [
    source.append(open),
    ...Array.from({ length: UPDATES_PER_ANSWER }, (__, words) => {
      const entry = { ...messageAt(length + answer + 2, 'word '.repeat(words)), ...open };
      return source.event({ type: 'updated', entry });
    }),
  ]).flat();
  const beganAt = performance.now();
  for (const event of events) store.ingestEvent(event);
  const tookMs = performance.now() - beganAt;
  const { entries } = shown;
  if (entries.length !== loaded.length + ANSWERS) throw new Error('The events were not folded');
  if (loaded.some((entry, index) => entries[index] !== entry)) throw new Error('An entry lost its object');
  return (tookMs * 1000) / events.length;
}

// In turns, so that whatever else the machine does slows both alike. The first rounds warm up.
const rounds = [];
for (let round = 0; round < 15; round++)
  rounds.push({
    short: await foldMicroseconds(200),
    long: await foldMicroseconds(10_000),
    threads: await foldMicroseconds(10_000, 30),
  });
const measured = rounds.slice(3);
// The flat list is left out: a view copies it once a paint, however many events came.
// Looking at each entry would cost fifty times as much.
checkRatio(
  'an event among 10,000 entries, and among 200',
  'µs',
  measured.map(({ long }) => long),
  measured.map(({ short }) => short),
  1.5,
);
// The open thread and the main chat each look through the newest entries.
checkRatio(
  'an event in one of 30 threads, and in a conversation without any',
  'µs',
  measured.map(({ threads }) => threads),
  measured.map(({ long }) => long),
  3,
);
