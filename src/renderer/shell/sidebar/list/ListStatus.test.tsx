import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { serverBot } from '../../../client/roster/testing/testRoster.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import type { SidebarRows } from '../previewPace.ts';
import { SidebarContext, type SidebarParts } from '../sidebarContext.ts';
import { ListStatus } from './ListStatus.tsx';

test('below the server’s Bots, a status shows that the box’s Bots are still loading', async () => {
  const host = createTestHost();
  const coordinator = host.coordinatorOf('ada');
  const endWait = coordinator.hold();
  host.handlers['readServerRoster'] = () => ({
    status: 'ready',
    agents: [serverBot('s')],
    boxAgentCount: 1,
  });
  const { client } = await openTestClient(host, realClock);
  await vi.waitUntil(() => client.roster.agentNow('s'));
  const sidebar: Partial<SidebarParts> = {
    rows: createCell<SidebarRows>({ isHeld: false, rows: [], agentsById: new Map() }),
  };
  const { container } = await mount(
    <TambClientProvider client={client}>
      <SidebarContext value={sidebar as SidebarParts}>
        <ListStatus agents={[{ id: 's', weight: 0 }]} hasHidden={false} />
      </SidebarContext>
    </TambClientProvider>,
  );
  const status = () => container.querySelector('[role=status]')?.getAttribute('aria-label');
  expect(status()).toBe('Loading your Bots');
  await act(async () => {
    endWait();
    await vi.waitUntil(() => client.roster.snapshots.get().loadState === 'ready');
  });
  expect(status()).toBeUndefined();
});
