import { act } from 'react';
import { expect, test } from 'vitest';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { realClock } from '../../../foundation/clock.ts';
import { type Reference, ShellActionsContext } from '../../client/shellActions.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { useConnectFromCard } from './useConnectFromCard.ts';

const mail: McpServerSummary = {
  id: '7',
  name: 'Mail',
  serverIdentifier: 'mail',
  transport: 'http',
  toolCount: 0,
  isTeamServer: false,
  status: 'connected',
};

const off = { ...mail, status: 'disconnected', disabledByUser: true } as const;

test.each([
  ['a further account of a connected server is signed in', mail, ['work']],
  ['a server that was turned off is turned on', { ...off, servedBy: 'orvo' }, ['turned on']],
  ['a server without a switch leads to its page', { ...off, transport: 'stdio' }, ['page 7']],
] as const)('%s', async (_, row, expected) => {
  const host = createTestHost();
  const done: unknown[] = [];
  host.handlers.setOrvoConnectorEnabled = () => {
    done.push('turned on');
    return { servers: [mail] };
  };
  host.handlers.authenticateMcpServer = ({ accountKey }) => {
    done.push(accountKey);
    return { status: 'already-authenticated', serverName: 'Mail' };
  };
  const openReference = ({ id }: Reference) => void done.push(`page ${id}`);
  const shell = { openThread() {}, seedPrompt() {}, openReference };
  const { client } = await openTestClient(host, realClock);
  const shown: { connect?: ReturnType<typeof useConnectFromCard> } = {};
  function Probe() {
    const target = { connector: 'Mail', cardId: 'card', agentId: 'ada', source: { kind: 'own' } } as const;
    shown.connect = useConnectFromCard(target);
    return null;
  }
  await mount(
    <TambClientProvider client={client}>
      <ShellActionsContext value={shell}>
        <Probe />
      </ShellActionsContext>
    </TambClientProvider>,
  );
  await act(async () => shown.connect!.authorizeFromCard({ row, accountKey: 'work' }));
  await expect.poll(() => shown.connect!.isBusy).toBe(false);
  expect([done, shown.connect!.problem]).toEqual([expected, null]);
});
