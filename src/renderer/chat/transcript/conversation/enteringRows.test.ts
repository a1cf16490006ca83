import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { newSend } from '../../../client/send/sendState.ts';
import {
  createConversation,
  createTestTranscripts,
} from '../../../client/transcript/testing/testTranscripts.ts';
import { createEnteringRowTracker } from './enteringRows.ts';

test('new rows enter, a sent one only once, and a baseline ends all entrances', async () => {
  const { store, answerAll } = createTestTranscripts(createManualClock());
  const source = createConversation('b', 2);
  const tracker = createEnteringRowTracker({ transcript: store }, 'b', '', true);
  tracker.subscribe(() => {});
  await answerAll(source);
  store.ingestEvent(source.append());
  store.ingestEvent(source.append());
  store.insertOptimistic('b', {
    nonce: 'n',
    state: newSend(1),
    entries: [{ id: 'own', kind: 'message', content: '' }],
  });
  store.confirmOptimistic({ agentId: 'b', sessionId: '', nonce: 'n' });
  expect([...tracker.get()]).toEqual(['e3@3', 'e4@4', 'own']);
  store.ingestEvent(source.append({ clientNonce: 'n' }));
  store.ingestEvent(source.remove(3));
  expect([...tracker.get()]).toEqual(['e4@4']);
  store.refresh('b');
  await answerAll(source);
  expect(tracker.get().size).toBe(0);
});

test('of a burst only the newest rows enter', async () => {
  const { store, answerAll } = createTestTranscripts(createManualClock());
  const source = createConversation('b', 2);
  const tracker = createEnteringRowTracker({ transcript: store }, 'b', '', true);
  tracker.subscribe(() => {});
  await answerAll(source);
  for (let count = 0; count < 300; count++) store.ingestEvent(source.append());
  expect(['e3@3', 'e302@302'].map((key) => tracker.get().has(key))).toEqual([false, true]);
});
