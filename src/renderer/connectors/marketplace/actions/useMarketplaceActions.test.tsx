import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { type MarketplaceActions, useMarketplaceActions } from './useMarketplaceActions.ts';

const server = (id: string, more: { pluginId?: string } = {}): McpServerSummary => ({
  id,
  name: id,
  serverIdentifier: id,
  transport: 'http',
  toolCount: 0,
  isTeamServer: false,
  status: 'connected',
  ...more,
});

test('a server of the user’s own is removed only after a question', async () => {
  const removed: unknown[] = [];
  const host = createTestHost();
  host.handlers.removeMcpServer = ({ serverId }) => {
    removed.push(serverId);
    return { removed: true, state: { servers: [] } };
  };
  const { client } = await openTestClient(host, realClock);
  let actions: MarketplaceActions | undefined;
  function Probe() {
    actions = useMarketplaceActions({
      servers: [],
      effectivePlugins: new Map(),
      agentId: null,
      onGone() {},
    });
    return null;
  }
  const root = createRoot(document.createElement('div'));
  onTestFinished(() => root.unmount());
  root.render(
    <TambClientProvider client={client}>
      <Probe />
    </TambClientProvider>,
  );
  const { uninstall } = await vi.waitUntil(() => actions);
  const own = uninstall(server('Tides'));
  client.alert.cancel();
  await own;
  expect(removed).toEqual([]);
  await uninstall(server('Weather', { pluginId: '7' }));
  expect(removed).toEqual(['Weather']);
});
