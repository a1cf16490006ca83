import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ToastProvider } from '../client/notices/Toasts.tsx';
import { createClient } from '../client/root/createClient.ts';
import { createTestHost } from '../client/testing/testHost.ts';
import { assembleDesktopClient } from '../client/transport/desktopClient.ts';
import { TambClientProvider } from '../client/useClient.tsx';
import { commerceRuntime } from '../commerce-kit/commerceRuntime.ts';
import { createMemoryEdge } from '../commerce-kit/wallet/memoryEdge.ts';
import { mount } from '../../foundation/page/testing/mount.ts';
import { isKitLayerOpen } from '../platform/overlays/openSurfaces.ts';
import { TopUpModalHost } from './TopUpModalHost.tsx';

test('a dialog that still waits for its wallet never takes the next account’s', async () => {
  const host = createTestHost('ada');
  host.handlers.mintQuavCommerceBearer = async () => {
    const { authId } = (await host.handlers.getMivrenAuthStatus!({})) as { authId: string };
    if (authId === 'ada') return new Promise(() => {});
    const credential = { token: '', edgeBaseUrl: '', expiresAtMs: Infinity, accountScope: authId };
    return { ok: true, credential: { ...credential, wallet: { kind: 'personal' } } };
  };
  host.handlers.getMivrenPrepaidSettings = () => null;
  const { client, dispose } = createClient({
    desktop: assembleDesktopClient(host.bridge),
    ports: host.bridge.ports,
    loadCommerceRuntime: async () => ({
      ...commerceRuntime,
      createQuavPrepaidEdge: () => createMemoryEdge().edge,
    }),
  });
  onTestFinished(dispose);
  await vi.waitUntil(() => client.boot.get().status === 'ready');
  const onDismiss = vi.fn();
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <TopUpModalHost view="top-up" onCover={() => () => {}} onDismiss={onDismiss} />
      </ToastProvider>
    </TambClientProvider>,
  );
  expect(document.body.textContent).toContain('Buy credits');
  // Else shortcuts and what is typed beside the fields would reach the chat behind.
  expect(isKitLayerOpen()).toBe(true);

  await act(async () => {
    host.signIn('bob');
    await vi.waitUntil(() => client.accountSlot.get() === 'bob');
    expect(await client.unifiedBilling.openPrepaidClient()).toMatchObject({ status: 'ready' });
  });
  await vi.waitFor(() => expect(onDismiss).toHaveBeenCalled());
  expect(document.body.textContent).not.toContain('Checkout');
  expect(isKitLayerOpen()).toBe(false);
});
