import { expect, test, vi } from 'vitest';
import { createTestHost } from '../../testing/testHost.ts';
import { createClient } from '../../root/createClient.ts';
import { assembleDesktopClient } from '../../transport/desktopClient.ts';

test('what is being written stays with its author, also when the page goes away at once', async () => {
  const host = createTestHost('ada');
  const open = async () => {
    const page = createClient({ desktop: assembleDesktopClient(host.bridge), ports: host.bridge.ports });
    await vi.waitUntil(() => page.client.boot.get().status === 'ready');
    return page;
  };
  const first = await open();
  const { client } = first;
  const draft = client.drafts.snapshotsFor('bot-1');
  client.drafts.setDraftText('bot-1', 'Half a thought');

  host.signIn('bob');
  await vi.waitUntil(() => client.boot.get().generation === 2);
  expect(draft.get()).toBe('');
  client.drafts.setDraftText('bot-1', 'Somebody else’s');
  first.dispose();

  host.signIn('ada');
  const second = await open();
  expect(second.client.drafts.snapshotsFor('bot-1').get()).toBe('Half a thought');
  second.dispose();
});
