import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('reading aloud stops when its own conversation closes, not when the one beside it does', async () => {
  const host = createTestHost();
  host.handlers['synthesizeSpeech'] = () => new Promise(() => {});
  const { client } = await openTestClient(host, realClock);
  const { voiceMemoPlayer, selection } = client;
  await vi.waitUntil(() => selection.readCurrentAgentId());
  const status = () => voiceMemoPlayer.snapshots.get()?.status;
  const request = { agentId: 'bot', entryId: 'a', text: 'Hello.', voiceId: null, voiceSpeed: 1 };
  voiceMemoPlayer.toggle({ ...request, sessionId: 'thread' });
  await vi.waitUntil(() => status() === 'preparing');
  voiceMemoPlayer.leave({ agentId: 'bot', sessionId: '' });
  expect(status()).toBe('preparing');
  voiceMemoPlayer.leave({ agentId: 'bot', sessionId: 'thread' });
  expect(status()).toBe('idle');
});
