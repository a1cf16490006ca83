import { expect, test } from 'vitest';
import { compareTranscriptParity } from './parity.ts';
import { row, startScriptedTail } from './testing/scriptedTail.ts';

const rows = [1, 2, 3, 4].map((seq) => row(seq, 10 + seq));

test.each([
  [{ limit: 0, beforeSeq: 4 }, { limit: 2 }, { entries: [3], nextBeforeSeq: 3 }],
  [{ limit: 2, beforeSeq: 4 }, { limit: 3 }, { entries: [2, 3], nextBeforeSeq: 2 }],
  [{ limit: 9, beforeSeq: 4 }, { limit: 10 }, { entries: [1, 2, 3] }],
  [{ limit: 2 }, { limit: 3 }, { entries: [3, 4], nextBeforeSeq: 3 }],
])('the page for a read of %o', async (read, request, page) => {
  const { tail, state, lists } = startScriptedTail();
  state.rows = rows;
  const { entries, nextBeforeSeq } = await tail.getAgentTranscriptTail({ id: 'bot', ...read });
  expect({ entries: entries.map(({ seq }) => seq), ...(nextBeforeSeq && { nextBeforeSeq }) }).toEqual(page);
  expect(lists[0]).toMatchObject(request);
  tail.dispose();
});

test('a history page without entries says where to read on, and one with an unavailable row fails', async () => {
  const { tail, state } = startScriptedTail();
  const nothing = { body: new Uint8Array() };
  state.rows = [row(1, 11), row(2, 12, nothing), row(3, 13, nothing)];
  const read = { id: 'bot', limit: 1, beforeSeq: 4 };
  expect(await tail.getAgentTranscriptTail(read)).toMatchObject({ entries: [], nextBeforeSeq: 2 });
  state.rows = [row(3, 14, { body: undefined, bodyOmitted: true })];
  await expect(tail.getAgentTranscriptTail(read)).rejects.toThrow(
    '1 row body(ies) in the history page for bot could not be resolved',
  );
  tail.dispose();
  await expect(tail.getAgentTranscriptTail(read)).rejects.toThrow('server transcript tail stopped');
});

test('a chat opens without a row that is too large to come inline, and gets it once that can be read', async () => {
  const { tail, state, told, clock } = startScriptedTail();
  const large = { body: undefined, blobHash: 'x' };
  state.rows = [row(1, 11), row(2, 12, large), row(3, 13)];
  const read = async () =>
    (await tail.openAgentTail({ id: 'bot', limit: 3 })).entries.map(({ seq, content }) => [seq, content]);
  expect(await read()).toEqual([
    [1, 'version 11'],
    [3, 'version 13'],
  ]);
  state.blobs.set('x', row(2, 12).body!);
  const hint = await clock.advance(60_000).then(() => told.until(() => true));
  expect(hint.ordered.epoch).toBeTruthy();
  expect(await read()).toHaveLength(3);
  tail.dispose();
});

test('a read for a Bot that the gateway takes back meanwhile is superseded', async () => {
  const { tail, state, clock, streams } = startScriptedTail({ legacyEnabled: true });
  const stream = await streams.until(() => true);
  stream.connect();
  await clock.advance(0);
  const held = Promise.withResolvers<void>();
  state.held = held.promise;
  const reading = tail.openAgentTail({ id: 'of-the-box', limit: 1 });
  state.legacyEnabled = false;
  stream.fail();
  await clock.advance(2_000);
  held.resolve();
  await expect(reading).rejects.toThrow('server transcript read superseded');
  expect(tail.isActive({ agentId: 'of-the-box' })).toBe(false);
  tail.dispose();
});

test('gateway and store are compared entry by entry, and what is still on its way is no fault', () => {
  const entry = (id: string, content = '', fields = {}) => ({ id, content, ...fields });
  const gateway = [
    entry('lost'),
    entry('a'),
    entry('b', 'x'),
    entry('c', 'He', { streaming: true }),
    entry('new'),
  ];
  const store = [
    entry('older'),
    entry('a', '', { seq: 7 }),
    entry('extra'),
    entry('b', 'y'),
    entry('c', 'Hello'),
  ];
  expect(compareTranscriptParity(gateway, store)).toEqual({
    gatewayEntries: 5,
    storeEntries: 5,
    matched: 1,
    mismatched: 1,
    missing: 1,
    extra: 1,
    staleTail: 2,
  });
});
