import { expect, test, vi } from 'vitest';
import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { mount } from '../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../client/testing/testClient.ts';
import { createTestHost } from '../client/testing/testHost.ts';
import { TambClientProvider } from '../client/useClient.tsx';
import { useSignOutOfBot } from './signingOut.ts';

const server = (id: string, change: Partial<McpServerSummary>) =>
  ({ id, name: id, serverIdentifier: id, status: 'connected', ...change }) as McpServerSummary;
const account = (accountKey: string, hasToken = true) => ({ accountKey, hasToken });

test('signing out of a Bot removes the user’s accounts from its own servers, not from shared ones', async () => {
  const host = createTestHost();
  const removeMcpAccount = vi.fn<(args: object) => object>(() => ({ servers: [] }));
  const shared = server('shared', { accounts: [account('default')] });
  Object.assign(host.handlers, { getMcpState: () => ({ servers: [shared] }), removeMcpAccount });
  const { client } = await openTestClient(host, createManualClock());
  client.mcp.serverSnapshots.subscribe(() => {});
  await client.mcp.loadServers();
  const ofBot = [
    shared,
    server('post', { accounts: [account('default', false), account('shop')] }),
    server('files', { hasDefaultSlotToken: true }),
  ];
  let signOut: (() => void) | null = null;
  const Bot = () => {
    signOut = useSignOutOfBot({ agentId: 'wren', botName: 'Wren', sessionId: 'mine/task:tea' }, ofBot);
    return null;
  };
  await mount(
    <TambClientProvider client={client}>
      <Bot />
    </TambClientProvider>,
  );
  signOut!();
  const asked = await vi.waitUntil(() => client.alert.shown.get());
  expect(asked.request).toMatchObject({ kind: 'confirm' });
  const perform = async () => asked.request.kind === 'confirm' && (await asked.request.perform?.(null));
  const post = { serverId: 'post', accountKey: 'shop', orvoBotAgentId: 'wren', orvoBotSessionId: 'mine' };
  const files = { ...post, serverId: 'files', accountKey: 'default' };
  removeMcpAccount.mockReturnValueOnce({ servers: [] }).mockRejectedValueOnce(new Error('offline'));
  expect(await perform()).toMatch('Try again');
  expect(await perform()).toBeNull();
  expect(removeMcpAccount.mock.calls.map(([args]) => args)).toEqual([post, files, files]);
});
