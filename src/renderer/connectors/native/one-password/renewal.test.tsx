import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { CredentialsState, OnePasswordConnection } from '../../../../contracts/host/onePassword.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { OnePasswordSection } from './OnePasswordSection.tsx';

const connection = (connectionId: string, vaultName: string): OnePasswordConnection => ({
  connectionId,
  vaultName,
  vaultId: vaultName,
  accountUuid: `account of ${connectionId}`,
  accountEmail: `${connectionId}@example.test`,
  accountUrl: '',
  itemCount: 0,
  lastSyncedAtMs: 0,
  syncError: '',
  lifecycle: 'active',
  kind: 'service-account',
  needsReconnect: false,
});

async function show(state: CredentialsState, handlers: object = {}) {
  const host = createTestHost();
  Object.assign(host.handlers, { getCredentialsState: () => state, ...handlers });
  const { client } = await openTestClient(host, realClock);
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <OnePasswordSection />
      </ToastProvider>
    </TambClientProvider>,
  );
  return container;
}

test('an official connection that 1Password refuses offers to sign in again', async () => {
  const official = { ...connection('home', 'Home'), kind: 'official', needsReconnect: true } as const;
  const state = { connections: [official], items: [], previousVaults: [], usesPreviousIntegration: false };
  const container = await show(state);
  await expect.poll(() => container.textContent).toContain('1Password wants you to sign in again');
});

test('renewing access applies only to the vault whose access is expiring', async () => {
  const [home, work] = [connection('home', 'Home'), connection('work', 'Work')];
  const state: CredentialsState = {
    connections: [home, { ...work, lifecycle: 'expiring' }],
    items: [],
    previousVaults: [],
    usesPreviousIntegration: true,
  };
  const startCredentialMint = vi.fn(() => state);
  const container = await show(state, {
    detectCredentialMint: () => ({ mode: 'app', accounts: [home, work] }),
    startCredentialMint,
  });
  const buttons = () =>
    [...container.querySelectorAll('button')].filter(({ textContent }) => /this computer/i.test(textContent));
  await expect.poll(() => buttons().length).toBe(1);
  act(() => buttons()[0]!.click());
  await expect
    .poll(() => startCredentialMint.mock.calls)
    .toMatchObject([[{ connectionId: 'work', accountUuid: work.accountUuid, vaultName: 'Work' }]]);
});
