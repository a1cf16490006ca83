import { act } from 'react';
import { expect, test } from 'vitest';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { realClock } from '../../../foundation/clock.ts';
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

test.each([
  ['a further account of a connected one is signed in', mail, ['work']],
  ['one that was turned off is turned on', { ...mail, status: 'disconnected', disabledByUser: true }, []],
] as const)('%s', async (_, row, expected) => {
  const host = createTestHost();
  const signedIn: unknown[] = [];
  host.handlers.setOrvoConnectorEnabled = () => ({ servers: [mail] });
  host.handlers.authenticateMcpServer = ({ accountKey }) => {
    signedIn.push(accountKey);
    return { status: 'already-authenticated', serverName: 'Mail' };
  };
  const { client } = await openTestClient(host, realClock);
  const shown: { connect?: ReturnType<typeof useConnectFromCard> } = {};
  function Probe() {
    const target = { connector: 'Mail', cardId: 'card', agentId: 'ada', source: { kind: 'own' } } as const;
    shown.connect = useConnectFromCard(target);
    return null;
  }
  await mount(
    <TambClientProvider client={client}>
      <Probe />
    </TambClientProvider>,
  );
  await act(async () => shown.connect!.authorizeFromCard({ row, accountKey: 'work' }));
  await expect.poll(() => shown.connect!.isBusy).toBe(false);
  expect([signedIn, shown.connect!.problem]).toEqual([expected, null]);
});
