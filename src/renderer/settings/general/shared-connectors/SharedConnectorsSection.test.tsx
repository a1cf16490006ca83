import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { SharedConnectorsSection } from './SharedConnectorsSection.tsx';

test('connectors that couldn’t be listed at first are there when the settings are opened again', async () => {
  const host = createTestHost();
  const getMcpState = vi.fn(() => ({
    servers: [{ id: '1', serverIdentifier: 's', name: 'Weather', status: 'connected' }],
  }));
  getMcpState.mockImplementationOnce(() => {
    throw new EdgeCallFailure({ code: 'backend/unavailable', detail: '' });
  });
  Object.assign(host.handlers, { getMcpState, getOrvoBotConnectorSharedSpaceAllowlist: () => ['1'] });
  const { client } = await openTestClient(host, realClock);
  const open = () =>
    mount(
      <TambClientProvider client={client}>
        <SharedConnectorsSection />
      </TambClientProvider>,
    );
  const first = await open();
  await expect.poll(() => client.mcp.serverSnapshots.get().status).toBe('failed');
  await first.unmount();
  const { container } = await open();
  await expect.poll(() => container.textContent).toContain('Connectors in shared spaces');
});
