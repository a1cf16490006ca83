import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../testing/testClient.ts';
import { createTestHost } from '../../testing/testHost.ts';

test('a call whose code is still loading when the account changes is never made by the next one', async () => {
  const host = createTestHost();
  const { client } = await openTestClient(host, createManualClock());
  const { agentId } = host.coordinatorOf('ada');
  await vi.waitUntil(() => client.roster.agentNow(agentId));
  expect(client.voiceCalls.startVoiceCall(agentId)).toBe(true);
  host.signIn('bob');
  await Promise.all([import('./voiceCallStore.ts'), import('./callJournal.ts')]);
  await new Promise((done) => setTimeout(done));
  expect(client.accountSlot.get()).toBe('bob');
  expect(client.voiceCalls.snapshots.get()).toBeNull();
});

test('feedback on a call is never sent as the next account', async () => {
  const host = createTestHost();
  const submitFeedback = vi.fn(() => ({ ok: true }));
  host.handlers.submitFeedback = submitFeedback;
  const { client } = await openTestClient(host, createManualClock());
  const { agentId, answers } = host.coordinatorOf('ada');
  await vi.waitUntil(() => client.roster.agentNow(agentId));
  const reading = Promise.withResolvers<null>();
  answers.getVoiceCall = () => reading.promise;
  const call = { callId: 'c1', agentId, agentName: 'Ada', conversationId: null, hasBrokenOff: false };
  const sent = client.voiceCalls.feedback.submit(call, { rating: 'up', comment: 'Clear.' });
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  reading.resolve(null);
  expect(await sent).toBe(false);
  expect(submitFeedback).not.toHaveBeenCalled();
});
