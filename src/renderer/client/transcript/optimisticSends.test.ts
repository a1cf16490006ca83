import { expect, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { sendStatesOf } from '../send/sendStatesByEntry.ts';
import { newSend } from '../send/sendState.ts';
import type { OptimisticSend } from './optimisticSends.ts';
import { createConversation, createTestTranscripts, textsOf } from './testing/testTranscripts.ts';

const said = (id: string, timestampMs = 9_000): TranscriptEntry => ({
  id,
  kind: 'message',
  content: id,
  timestampMs,
});
const file = (id: string, clientNonce = 'n'): TranscriptEntry => ({
  id,
  kind: 'user-attachment',
  file_path: `/${id}`,
  clientNonce,
});

async function open() {
  const app = createTestTranscripts(createManualClock());
  const source = createConversation('b', 2);
  await app.store.hydrateFromOpen('b', async (read) => source.page(read));
  const echoed = vi.fn();
  app.store.onEchoed(echoed);
  return {
    ...app,
    source,
    echoed,
    shown: () => textsOf(app.store.snapshotsFor('b').get().entries),
    echo: (entry: TranscriptEntry, clientNonce: string) =>
      app.store.ingestEvent(source.append({ ...entry, clientNonce })),
  };
}

test('a sent message is replaced by its echo under any of its nonces, and failed ones keep their time', async () => {
  const { store, echo, echoed, shown } = await open();
  store.insertOptimistic('b', { nonce: 'n~2', state: newSend(1), entries: [said('own')] });
  for (const [nonce, atMs] of [
    ['late', 9_999],
    ['first', 1],
    ['second', 1],
  ] as const)
    store.insertOptimistic('b', { nonce, state: { kind: 'failed', atMs }, entries: [said(nonce, atMs)] });
  expect(shown()).toBe('first second m1 m2 late own');
  echo(said('echo'), 'n~1');
  expect(shown()).toBe('first second m1 m2 echo late');
  expect(echoed.mock.calls).toEqual([[{ agentId: 'b', sessionId: '', nonce: 'n' }]]);
});

test('files are echoed one by one, each shows once, and previews keep the local file', async () => {
  const { store, echo, echoed, shown } = await open();
  store.insertOptimistic('b', { nonce: 'n', state: newSend(1), entries: [file('own1'), file('own2')] });
  store.stagedSources.noteCommitted(['/own1', '/own2'], ['/box1', '/elsewhere']);
  echo(file('box1'), 'n');
  expect([shown(), echoed.mock.calls.length]).toEqual(['m1 m2 box1 own2', 0]);
  echo(file('box2'), 'n');
  expect([shown(), echoed.mock.calls.length]).toEqual(['m1 m2 box1 box2', 1]);
  expect(['/box1', '/box2'].map(store.stagedSources.stagedSourceFor)).toEqual(['/own1', undefined]);
});

test.each([
  ['with the message', [said('a')], [file('b1'), file('b2')], 'a'],
  ['with more files', [file('a1'), said('a')], [said('b')], 'a1 a'],
  ['that came later', [said('a')], [said('b')], 'b'],
])('of two attempts that both arrived, the one %s shows', async (_, first, second, want) => {
  const { echo, shown } = await open();
  for (const entry of first) echo(entry, 'n');
  for (const entry of second) echo(entry, 'n~1');
  expect(shown()).toBe(`m1 m2 ${want}`);
});

test('a send whose echo is out of reach is removed by the next read, not by one that began before', async () => {
  const { store, source, reads, clock, echoed, shown, answerAll } = await open();
  store.insertOptimistic('b', { nonce: 'n', state: newSend(1), entries: [said('own')] });
  store.refresh('b');
  store.confirmOptimistic({ agentId: 'b', sessionId: '', nonce: 'n' }, { isEchoed: true });
  const early = reads.shift()!;
  early.answer(source.page(early.read));
  await clock.advance(0);
  expect(shown()).toBe('m1 m2 own');
  await answerAll(source);
  expect([shown(), echoed.mock.calls.length]).toEqual(['m1 m2', 1]);
});

test('a later attempt still tells that the send had to wait, and met a Bot at work', async () => {
  const { store } = await open();
  const send = { nonce: 'n', state: newSend(1), entries: [said('own')] };
  store.insertOptimistic('b', { ...send, queuedAtMs: 3, isAgentRunningAtSendStart: true });
  store.insertOptimistic('b', { ...send, nonce: 'n~1', isAgentRunningAtSendStart: false });
  expect([...store.snapshotsFor('b').get().sendStates.values()]).toMatchObject([
    { nonce: 'n~1', sentWhileOfflineAtMs: 3, isAgentRunningAtSendStart: true },
  ]);
});

test('only the latest attempt shows since when it is sending, and an accepted send only what is unusual', () => {
  const send = (nonce: string, facts: Omit<OptimisticSend, 'nonce' | 'entries'>) => ({
    ...facts,
    nonce,
    entries: [said(nonce)],
  });
  const states = sendStatesOf([
    send('a', { state: newSend(1) }),
    send('b', { state: newSend(2) }),
    send('c', { state: { kind: 'accepted' } }),
    send('d', { state: { kind: 'accepted' }, queuedAtMs: 3 }),
  ]);
  expect([...states.values()]).toEqual([
    { kind: 'under-way', nonce: 'a' },
    { kind: 'under-way', nonce: 'b', sendingSinceMs: 1 },
    { kind: 'accepted', nonce: 'd', sentWhileOfflineAtMs: 3 },
  ]);
});
