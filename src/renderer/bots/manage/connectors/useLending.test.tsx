import { expect, test, vi } from 'vitest';
import type { AuthCompletion, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { DELEGATED_AUTH_REFUSED } from '../../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { useLending } from './useLending.ts';

const onWaiting = vi.fn();
const loan = { agentId: 'wren', pluginId: '7', signal: new AbortController().signal, onWaiting };
const calendar = {
  id: '1',
  serverIdentifier: 'calendar',
  name: 'Calendar',
  pluginId: '7',
  status: 'needsAuth',
};
const servers = [calendar as McpServerSummary];
const refused = new EdgeCallFailure({ code: DELEGATED_AUTH_REFUSED, detail: 'no_login' });

const started = {
  status: 'started',
  serverName: 'Calendar',
  authorizationUrl: 'https://id.example/authorize?state=1',
  authorizationUrlLifetimeMs: 60_000,
};

async function open(handlers: object) {
  const host = createTestHost();
  const uninstallPlugin = vi.fn(() => ({ removed: true, state: { servers: [] }, plugin: { pluginId: '7' } }));
  Object.assign(host.handlers, {
    getMcpState: () => ({ servers: [] }),
    getEffectivePlugins: () => [],
    getOrvoBotAgentPlugins: () => ({ plugins: [] }),
    attachOrvoBotAgentDelegatedCredential: () => Promise.reject(refused),
    installEntry: () => ({ servers }),
    uninstallPlugin,
    openExternal: () => null,
    authenticateMcpServer: () => started,
    ...handlers,
  });
  const { client } = await openTestClient(host, createManualClock());
  client.mcp.serverSnapshots.subscribe(() => {});
  client.orvoBotPlugins.snapshotsFor('wren').subscribe(() => {});
  await client.mcp.loadServers();
  await client.orvoBotPlugins.reread('wren');
  let lend!: ReturnType<typeof useLending>;
  const Lender = () => {
    lend = useLending();
    return null;
  };
  await mount(
    <TambClientProvider client={client}>
      <Lender />
    </TambClientProvider>,
  );
  const settle = (end: Partial<AuthCompletion>) => {
    const signIn = { serverId: '1', accountKey: 'default', serverName: 'Calendar', serverUrl: '' };
    host.emit('mcp-auth-settled', { ...signIn, requestingAgentId: null, ...end });
  };
  return {
    host,
    client,
    uninstallPlugin,
    settle,
    lend: (chosenKey?: string) => lend({ ...loan, chosenKey }),
  };
}

test('an account that couldn’t be lent isn’t reported as lent because another one is', async () => {
  const delegated = { delegatorIsViewer: true, state: 'active' };
  const { lend } = await open({
    getOrvoBotAgentPlugins: () => ({
      plugins: [{ pluginId: '7', credential: { source: 'delegated', delegated } }],
    }),
    attachOrvoBotAgentDelegatedCredential: () => Promise.reject(new Error('offline')),
  });
  expect(await lend('shop')).toMatchObject({ kind: 'refused' });
});

test.each([
  ['is removed again', [], 1],
  ['stays where it was added on another computer meanwhile', servers, 0],
])('after a refused sign-in, the plugin %s', async (_, listedNow, removals) => {
  const { host, client, lend, settle, uninstallPlugin } = await open({});
  host.handlers.getMcpState = () => ({ servers: listedNow });
  const lending = lend();
  await vi.waitUntil(() => client.connectorSignIns.snapshots.get().size > 0);
  settle({ outcome: 'cancelled' });
  expect(await lending).toMatchObject({ kind: 'signed-out' });
  expect(uninstallPlugin).toHaveBeenCalledTimes(removals);
});

test.each([
  [true, 'lent', 0],
  [false, 'cancelled', 1],
])(
  'the plugin stays until the question about privacy mode is answered: %s',
  async (isAccepted, kind, removals) => {
    const required = { status: 'privacy-mode-required', serverName: 'Calendar', enforcedByTeam: false };
    const { host, client, lend, settle, uninstallPlugin } = await open({
      authenticateMcpServer: () => required,
    });
    const { mcp, connectorSignIns } = client;
    const lending = lend();
    const { request } = await vi.waitUntil(() => mcp.privacyPrompt.get());
    host.handlers.authenticateMcpServer = () => started;
    host.handlers.attachOrvoBotAgentDelegatedCredential = () => ({ plugins: [] });
    if (isAccepted) await connectorSignIns.start(servers[0]!, request);
    expect(uninstallPlugin).not.toHaveBeenCalled();
    mcp.dismissPrivacyPrompt();
    if (isAccepted) await vi.waitUntil(() => onWaiting.mock.lastCall?.[0] === true);
    settle({});
    expect(await lending).toMatchObject({ kind });
    expect(uninstallPlugin).toHaveBeenCalledTimes(removals);
  },
);

test('another sign-in to the same account ends the lending, and keeps the plugin', async () => {
  const attach = vi.fn(() => Promise.reject(refused));
  const { host, client, lend, settle, uninstallPlugin } = await open({
    attachOrvoBotAgentDelegatedCredential: attach,
  });
  const lending = lend();
  await vi.waitUntil(() => client.connectorSignIns.snapshots.get().size > 0);
  host.handlers.authenticateMcpServer = () => ({
    ...started,
    authorizationUrl: `${started.authorizationUrl}2`,
  });
  await client.connectorSignIns.start(servers[0]!);
  settle({});
  expect(await lending).toEqual({ kind: 'replaced' });
  expect([attach.mock.calls.length, uninstallPlugin.mock.calls.length]).toEqual([1, 0]);
});
