import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { openQuickChatDrafts } from './quickChatDrafts.ts';
import { createPromptWriter } from './writtenPrompts.ts';

test('words left behind by Quick Chat are cleared once their prompt is sent, and newer words stay', async () => {
  const host = createTestHost();
  const { agentId, prompts } = host.coordinatorOf('ada');
  const registry = registryOver(host.stored);
  const left = openQuickChatDrafts(registry);
  const sent = { prompt: 'Hello', attachments: [], nonce: 'sent' };
  const write = createPromptWriter(registry);
  const store = () => write({ ...sent, accountSlot: 'ada', agentId, writtenAtMs: 1 });
  await left.write('ada', sent);
  await store();
  expect(await left.read('ada')).toBe(null);

  const { client } = await openTestClient(host, createManualClock());
  await vi.waitFor(() => expect(prompts()).toEqual(['Hello']));
  const keys = () => [...host.stored.keys()].filter((key) => /quick-chat-words|send-journal/.test(key));
  await vi.waitFor(() => expect(keys()).toEqual([]));

  // The answer to storing it was lost, so the prompt is stored once more.
  await left.write('ada', { ...sent, prompt: 'Goodbye', nonce: 'newer' });
  await store();
  await client.sendJournal.takeUp();
  expect(keys()).toHaveLength(1);
  expect([prompts(), (await left.read('ada'))?.prompt]).toEqual([['Hello'], 'Goodbye']);
});
