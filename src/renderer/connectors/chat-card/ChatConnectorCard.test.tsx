import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { ChatConnectorCard } from './ChatConnectorCard.tsx';

test('an account limited to the product’s own connectors can’t add others from a chat', async () => {
  const host = createTestHost();
  const added: unknown[] = [];
  const servers = { servers: [], catalogOnlyServers: [{ id: '1', name: 'Post', servedBy: 'orvo' }] };
  const plugins = ['Post', 'Moths'].map((name) => ({ id: name, name, displayName: name }));
  Object.assign(host.handlers, {
    getTambAccess: () => ({ orvoConnectorsOnly: true }),
    getMcpState: () => servers,
    getEffectivePlugins: () => [],
    getMcpCatalog: () => ({ plugins }),
    installEntry: ({ entryId }: { entryId: string }) => {
      added.push(entryId);
      return servers;
    },
  });
  const { client } = await openTestClient(host, realClock);
  const { container } = await mount(
    <TambClientProvider client={client}>
      {plugins.map(({ id }) => (
        <ChatConnectorCard key={id} offer={{ connector: id }} cardId={id} agentId="otis" />
      ))}
    </TambClientProvider>,
  );
  const buttons = await vi.waitUntil(() => {
    const found = [...container.querySelectorAll('button')];
    return found.length === 2 && client.accountAccess.snapshots.get().status === 'ready' && found;
  });
  for (const button of buttons) await act(async () => button.click());
  await expect.poll(() => container.textContent).toContain('It isn’t available for your account yet.');
  expect(added).toEqual(['Post']);
});
