import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../client/testing/testClient.ts';
import { createTestHost } from '../client/testing/testHost.ts';
import { connectorMenuSources } from './composerMenus.ts';

test('connectors that couldn’t be read are read again for the next “@”, and not at each letter', async () => {
  const host = createTestHost();
  const getMcpState = vi.fn(() => ({ servers: [{ id: 'git', name: 'Git', serverIdentifier: 'git' }] }));
  getMcpState.mockImplementationOnce(() => {
    throw new Error('offline');
  });
  Object.assign(host.handlers, { getMcpState });
  const { client } = await openTestClient(host, createManualClock());
  const menu = connectorMenuSources(client)(null);
  await vi.waitFor(() =>
    expect(menu.getMcpSection?.()).toMatchObject([{ label: 'Couldn’t load your connectors' }]),
  );

  expect(menu.loadTools?.('g')).toBeNull();
  await menu.loadTools?.('');
  expect(menu.getMcpSection?.()).toMatchObject([{ name: 'Git' }]);
});
