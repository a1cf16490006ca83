import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { transportFailure } from '../transport/failures.ts';
import { contentDigest } from './contentDigest.ts';
import { parseTailRecord, trimTail } from './tailRecord.ts';
import { createConversation, createTestTranscripts, messageAt } from './testing/testTranscripts.ts';

/** The second run of an app whose first one had read 60 entries and heard of 20 more. */
async function startAgain(unreadBoundaryAt: number | null = null) {
  const disk = new Map<string, string>();
  const source = createConversation('b', 100);
  const first = createTestTranscripts(createManualClock(), disk);
  await first.store.hydrateFromOpen('b', async (read) => source.page(read));
  for (let count = 0; count < 20; count++) first.store.ingestEvent(source.append());
  await first.clock.advance(1_000);

  const app = createTestTranscripts(createManualClock(), disk);
  const opening = app.store.hydrateFromOpen('b', app.ask, { unreadBoundaryAt }).catch(() => 'failed');
  await app.clock.advance(0);
  return { ...app, disk, source, opening, snapshot: () => app.store.snapshotsFor('b').get() };
}

test.each([
  ['gives way to the first read', null, 60],
  ['stays where it holds the unread line', 50_500, 80],
])('the last run’s tail shows at once, and %s', async (_, boundaryAt, kept) => {
  const { snapshot, source, answerAll } = await startAgain(boundaryAt);
  const restored = snapshot();
  expect(restored).toMatchObject({ entries: source.entries().slice(40), isShowingRestoredTranscript: true });
  await answerAll(source);
  expect(snapshot()).toMatchObject({ entries: { length: kept }, isShowingRestoredTranscript: false });
  expect(snapshot().entries.at(-1)).toBe(restored.entries.at(-1));
  await Promise.all([snapshot().loadOlder('scroll'), answerAll(source)]);
  expect(snapshot().entries).toEqual(source.entries());
});

test('records of threads that were stored as conversations are deleted', async () => {
  const { disk, source, clock } = await startAgain();
  const [key = '', kept = ''] = [...disk].find(([name]) => name.endsWith('b')) ?? [];
  const ofThread = key + encodeURIComponent('/task:t');
  const app = createTestTranscripts(createManualClock(), disk.set(ofThread, kept));
  await app.answerAll(source);
  await clock.advance(1_000);
  expect([disk.has(key), disk.has(ofThread)]).toEqual([true, false]);
});

test('the last run’s tail stays while offline', async () => {
  const { snapshot, reads, opening } = await startAgain();
  reads[0]?.fail(transportFailure('openAgentTail', 'offline'));
  expect(await opening).toBe('failed');
  expect(snapshot().read).toMatchObject({ status: 'failed', previous: { length: 80 } });
});

test.each(['cleared', 'deleted'])('nothing is kept of a conversation that was %s', async (how) => {
  const { store, source, disk, clock } = await startAgain();
  store.forgetAgents(['another']);
  await clock.advance(1_000);
  expect([...disk.values()].join('')).toContain('m120');
  if (how === 'cleared') store.ingestEvent(source.clear());
  else store.forgetAgents(['b']);
  await clock.advance(1_000);
  expect([...disk.values()].join('')).not.toContain('m120');
  expect(store.snapshotsFor('b').get().entries).toEqual([]);
});

const hints = { epochHint: null, acceptedSequenceHint: null };

test.each([
  ['a bad preceding time', { precedingTimestampMs: 'noon', unreadAnchor: 3 }, true],
  ['a bad entry', { entries: [messageAt(1), { id: 'x', kind: 'notice' }] }, false],
  ['one entry twice', { entries: [messageAt(1), messageAt(1)] }, false],
  ['bad peers', { cloudAgentPeerIds: [1] }, false],
])('a record with %s is used: $2', (_, fields, isUsed) => {
  const record = { ...hints, persistedAt: 1, entries: [messageAt(1)] };
  expect(parseTailRecord({ ...record, ...fields })).toEqual(isUsed ? record : null);
});

const ofLength = (length: number) =>
  messageAt(2, 'x'.repeat(length - JSON.stringify(messageAt(2, '')).length));

test.each([
  ['201 entries', createConversation('b', 201).entries(), 200, 1000],
  ['exactly the most text', [messageAt(1), ofLength(786_432)], 1, 1000],
  ['one character more than the most text', [messageAt(1), ofLength(786_433)], 0, 2000],
])('of a tail of %s, $2 entries are kept', (_, entries, length, precedingTimestampMs) => {
  expect(trimTail({ ...hints, entries })).toMatchObject({ entries: { length }, precedingTimestampMs });
});

test('the digest is cyrb53', () => {
  expect(['abc', ''].map(contentDigest)).toEqual(['3:y0biex-7f9bbh', '0:k4n83c-7h0j2b']);
});
