import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { McpListingState, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost, type TestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { type MarketplaceActions, useMarketplaceActions } from './useMarketplaceActions.ts';

const server = (
  id: string,
  more: { pluginId?: string; customInstructions?: string } = {},
): McpServerSummary => ({
  id,
  name: id,
  serverIdentifier: id,
  transport: 'http',
  toolCount: 0,
  isTeamServer: false,
  status: 'connected',
  ...more,
});

async function open(handlers: TestHost['handlers'], servers: readonly McpServerSummary[] = []) {
  const host = createTestHost();
  Object.assign(host.handlers, handlers);
  const { client } = await openTestClient(host, realClock);
  const shown: { actions?: MarketplaceActions } = {};
  function Probe() {
    const actions = useMarketplaceActions({
      servers,
      effectivePlugins: new Map(),
      agentId: null,
      onGone() {},
    });
    shown.actions = actions;
    return null;
  }
  const view = (isOpen: boolean) => (
    <TambClientProvider client={client}>
      <ToastProvider>{isOpen && <Probe />}</ToastProvider>
    </TambClientProvider>
  );
  const { render } = await mount(view(true));
  return { client, actions: () => shown.actions!, close: () => render(view(false)) };
}

test('removing a custom server, or one with custom instructions, has to be confirmed', async () => {
  const removed: unknown[] = [];
  const mail = server('Mail', { pluginId: '8', customInstructions: 'Never send' });
  const handlers: TestHost['handlers'] = {
    removeMcpServer({ serverId }) {
      removed.push(serverId);
      return { removed: true, state: { servers: [] } };
    },
  };
  const { client, actions } = await open(handlers, [mail]);
  await act(async () => {
    for (const asked of [server('Tides'), mail, server('Another of the same plugin', { pluginId: '8' })]) {
      const removing = actions().uninstall(asked);
      client.alert.cancel();
      await removing;
    }
  });
  expect(removed).toEqual([]);
  await act(() => actions().uninstall(server('Weather', { pluginId: '7' })));
  expect(removed).toEqual(['Weather']);
});

test('adding a connector with several accounts reports one connector', async () => {
  const { actions } = await open({
    installEntry: () => ({ servers: ['home', 'work'].map(() => server('Calendar', { pluginId: '7' })) }),
  });
  const entry = {
    id: '7',
    name: 'calendar',
    displayName: 'Calendar',
    connectors: [{ name: 'c' }],
    skills: [],
  };
  await act(() => actions().add(entry as unknown as CatalogEntry, { entryPoint: 'marketplace' }));
  expect(actions().notice).toMatchObject({ kind: 'success', text: 'Calendar is added' });
});

test('signing in uses the account that needs it, and the click is reported without custom names', async () => {
  const asked: unknown[] = [];
  const clicks: unknown[] = [];
  const locked = (id: string): McpServerSummary => ({
    ...server(id, { pluginId: '7' }),
    accountKey: 'work',
    status: 'needsAuth',
  });
  const { actions } = await open(
    {
      installEntry: () => ({ servers: [locked('Tides')] }),
      authenticateMcpServer({ serverId, accountKey }) {
        asked.push({ serverId, accountKey });
        return { status: 'already-authenticated', serverName: serverId, signedInNow: true };
      },
      reportClientFailure: (report) => void clicks.push(report),
    },
    [locked('Ada’s diary')],
  );
  const entry = { id: '7', name: 'tides', displayName: 'Tides', connectors: [{}], skills: [] };
  await act(() => actions().add(entry as unknown as CatalogEntry, { entryPoint: 'marketplace' }));
  expect(asked).toEqual([{ serverId: 'Tides', accountKey: 'work' }]);

  await act(() => actions().signInServer('Ada’s diary', { entryPoint: 'marketplace' }));
  expect(clicks).toEqual([
    {
      kind: 'connector_auth_clicked',
      serverName: 'other',
      serverId: expect.not.stringContaining('diary'),
      entryPoint: 'marketplace',
    },
  ]);
});

test('a failed install is reported even if another succeeds or the marketplace is closed', async () => {
  const answers = new Map<string, PromiseWithResolvers<McpListingState>>();
  const { actions, close } = await open({
    installEntry({ entryId }) {
      const answer = Promise.withResolvers<McpListingState>();
      answers.set(String(entryId), answer);
      return answer.promise;
    },
  });
  const add = async (id: string) => {
    const entry = { id, name: id, displayName: id, connectors: [{ name: id }], skills: [] };
    let added: Promise<void> | undefined;
    await act(async () => {
      added = actions().add(entry as unknown as CatalogEntry, { entryPoint: 'marketplace' });
      await vi.waitUntil(() => answers.has(id));
    });
    const end = (settle: (answer: PromiseWithResolvers<McpListingState>) => void) =>
      act(async () => {
        settle(answers.get(id)!);
        await added;
      });
    return {
      fail: () => end(({ reject }) => reject(new Error('No.'))),
      succeed: () => end(({ resolve }) => resolve({ servers: [server(id, { pluginId: id })] })),
    };
  };
  const [tides, weather] = [await add('Tides'), await add('Weather')];
  await tides.fail();
  await weather.succeed();
  expect(actions().notice?.kind).toBe('error');

  const maps = await add('Maps');
  expect(actions().notice).toBeNull();
  await close();
  await maps.fail();
  await vi.waitFor(() => expect(document.body.textContent).toContain('Maps'));
});
