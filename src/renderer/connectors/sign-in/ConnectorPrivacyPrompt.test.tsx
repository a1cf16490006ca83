import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { botServersKey } from '../../client/integrations/mcp/mcpStore.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { ConnectorPrivacyPrompt } from './ConnectorPrivacyPrompt.tsx';

const books = { id: '1', serverIdentifier: 'books', name: 'Books', status: 'needsAuth' } as McpServerSummary;
const privacyFirst = { status: 'privacy-mode-required', serverName: 'Books', enforcedByTeam: false };
const started = {
  status: 'started',
  serverName: 'Books',
  authorizationUrl: 'https://id.example/authorize',
  authorizationUrlLifetimeMs: 60_000,
};

test('after turning on privacy mode, the user still confirms signing in for a teammate’s Bot', async () => {
  const host = createTestHost();
  const openExternal = vi.fn(() => null);
  Object.assign(host.handlers, {
    getExperimentsSnapshot: () => ({ featureGates: { tamb_quickbooks_privacy: true }, accountSlot: 'ada' }),
    getMcpState: () => ({ servers: [] }),
    getOrvoBotAgentMcpServers: () => ({ servers: [books] }),
    authenticateMcpServer: () => privacyFirst,
    enableMivrenPrivacyMode: () => ({ ok: true }),
    openExternal,
  });
  const { client } = await openTestClient(host, createManualClock());
  const ofWren = client.mcp.orvoBotAgentServersSnapshotsFor(botServersKey('wren'));
  ofWren.subscribe(() => {});
  await vi.waitUntil(() => ofWren.get().status === 'ready');
  await mount(
    <TambClientProvider client={client}>
      <ConnectorPrivacyPrompt />
    </TambClientProvider>,
  );
  await act(() => client.connectorSignIns.start(books, { orvoBotAgentId: 'wren' }, async () => false));
  host.handlers.authenticateMcpServer = () => started;
  const turnOn = await vi.waitUntil(() =>
    [...document.querySelectorAll('button')].find((button) => button.textContent === 'Turn on and connect'),
  );
  await act(async () => turnOn.click());
  const asked = await vi.waitUntil(() => client.alert.shown.get());
  expect(asked.request).toMatchObject({ card: { kind: 'connector-consent', botId: 'wren' } });
  expect([client.mcp.privacyPrompt.get(), openExternal.mock.calls.length]).toEqual([null, 0]);
  await act(async () => asked.answer(true));
  await vi.waitUntil(() => openExternal.mock.calls.length === 1);
});
