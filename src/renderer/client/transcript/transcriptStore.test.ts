import { expect, test, vi } from 'vitest';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { TailPage } from '../../../contracts/coordinator/tailPage.ts';
import { createTranscriptStore } from './transcriptStore.ts';

const stamp = (at: string) => ({
  replicaKey: 'transcript:b',
  epoch: at.charAt(0),
  sequence: Number(at.slice(1)),
});
const message = (id: string, text = id) => ({ id, kind: 'message', content: text });
const page = (at: string, ids: string, older = {}): TailPage => ({
  entries: ids.split(' ').map((id) => message(id)),
  ordered: stamp(at),
  ...older,
});

/** A conversation that was opened with the entries a and b. */
async function open() {
  const read = vi.fn<() => Promise<TailPage>>();
  const clock = createManualClock();
  const store = createTranscriptStore({ source: { getAgentTranscriptTail: read }, clock });
  const echoed = vi.fn();
  store.onEchoed(echoed);
  await store.hydrateFromOpen('b', async () => page('x2', 'a b'));
  const snapshot = () => store.snapshotsFor('b').get();
  const shown = () =>
    snapshot()
      .entries.map((entry) => ('content' in entry ? entry.content : ''))
      .join(' ');
  const event = (at: string, type: string, entry: object) =>
    store.ingestEvent({ type, entry, ordered: stamp(at) });
  return { store, read, clock, echoed, snapshot, shown, event };
}

test('an answer grows in its place, and a repeated event changes nothing', async () => {
  const { event, shown } = await open();
  event('x3', 'appended', message('c', 'Good'));
  event('x4', 'updated', message('c', 'Good morning'));
  event('x4', 'updated', message('c', 'Good morning'));
  event('x3', 'appended', message('c', 'Good'));
  expect(shown()).toBe('a b Good morning');
});

test('after a gap the conversation is read again, and nothing that was there before goes', async () => {
  const { event, shown, read } = await open();
  read.mockResolvedValue(page('x4', 'b c d', { nextBeforeSeq: 2 }));
  event('x5', 'appended', message('e'));
  await vi.waitFor(() => expect(shown()).toBe('a b c d e'));
  expect(read).toHaveBeenCalledOnce();
});

test('a read that a new beginning overtook brings nothing back', async () => {
  const { store, shown, read } = await open();
  const late = Promise.withResolvers<TailPage>();
  read.mockReturnValueOnce(late.promise).mockResolvedValue(page('y1', 'new'));
  store.refresh('b');
  store.ingestEvent({ type: 'snapshot', entries: [], ordered: stamp('y1') });
  late.resolve(page('x2', 'a b'));
  await vi.waitFor(() => expect(shown()).toBe('new'));
});

test('what is shown stays through a failed read, which is tried again', async () => {
  const { store, snapshot, read, clock } = await open();
  const failure = {
    code: 'source/transport-failure',
    boundary: 'host',
    retry: { owner: 'client', command: 'c' },
  } as const;
  read.mockRejectedValueOnce(new ClientError(failure)).mockResolvedValue(page('x2', 'a b'));
  store.noteReconnect();
  await vi.waitFor(() =>
    expect(snapshot().read).toMatchObject({ status: 'failed', previous: { length: 2 } }),
  );
  await clock.advance(2_000);
  expect(snapshot().read.status).toBe('ready');
});

test('a send gives way to its echo, under whichever nonce it arrived, and a failed one keeps its time', async () => {
  const { store, event, snapshot, echoed, shown } = await open();
  const send = (nonce: string, text: string, timestampMs = 0) => ({
    nonce,
    entries: [{ ...message(nonce, text), kind: 'message' as const, timestampMs }],
  });
  store.insertOptimistic('b', { ...send('n~2', 'sent'), status: 'pending' });
  store.insertOptimistic('b', { ...send('m', 'failed', 5), status: 'failed' });
  event('x3', 'appended', { ...message('c'), timestampMs: 9 });
  expect(shown()).toBe('a b failed c sent');
  event('x4', 'appended', { ...message('d', 'sent'), clientNonce: 'n~1' });
  expect(shown()).toBe('a b failed c sent');
  expect(echoed.mock.calls).toEqual([[{ agentId: 'b', sessionId: '', nonce: 'n' }]]);
  expect([...snapshot().sendStates.keys()]).toEqual(['m']);
});
