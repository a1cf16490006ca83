import { expect, test, vi } from 'vitest';
import { createTestHost, type TestHost } from '../../testing/testHost.ts';
import { createClient } from '../../root/createClient.ts';
import { assembleDesktopClient } from '../../transport/desktopClient.ts';

const openClient = async (host: TestHost) => {
  const page = createClient({ desktop: assembleDesktopClient(host.bridge), ports: host.bridge.ports });
  await vi.waitUntil(() => page.client.boot.get().status === 'ready');
  return page;
};

test('what is being written stays with its author, also when the page goes away at once', async () => {
  const host = createTestHost('ada');
  const first = await openClient(host);
  const { client } = first;
  const draft = client.drafts.snapshotsFor('bot-1');
  client.drafts.setDraftText('bot-1', 'Half a thought');

  host.signIn('bob');
  await vi.waitUntil(() => client.boot.get().generation === 2);
  expect(draft.get()).toBe('');
  client.drafts.setDraftText('bot-1', 'Somebody else’s');
  first.dispose();

  host.signIn('ada');
  const second = await openClient(host);
  expect(second.client.drafts.snapshotsFor('bot-1').get()).toBe('Half a thought');
  second.dispose();
});

test('a page that dies while it sends leaves the text as a prompt, and not as a draft as well', async () => {
  const host = createTestHost('ada');
  const { agentId, prompts, hold } = host.coordinatorOf('ada');
  const { client, dispose } = await openClient(host);
  client.drafts.setDraftText(agentId, 'Good morning');
  client.drafts.commitTyping();
  const keptDraft = await vi.waitUntil(() =>
    [...host.stored].find(([key]) => key.includes('composer-drafts')),
  );
  const letGo = hold();
  const consumedDraftId = client.drafts.takeDraft(agentId);
  void client.sendJournal.sendPrompt({ agentId, prompt: 'Good morning', consumedDraftId });
  await vi.waitUntil(() => [...host.stored.keys()].some((key) => key.includes('send-journal')));
  dispose();
  // As it would be if the page had come no further.
  host.stored.set(...keptDraft);
  letGo();

  const second = await openClient(host);
  await vi.waitUntil(() => prompts().length > 0);
  expect(second.client.drafts.snapshotsFor(agentId).get()).toBe('');
  await vi.waitUntil(() => !host.stored.has(keptDraft[0]));
  second.dispose();
});
