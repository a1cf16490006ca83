import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { MethodPicker, useWalletMethods } from './MethodPicker.tsx';

test('a wallet that can’t be refreshed says so, still shows its cards, and has a button to retry', async () => {
  const host = createTestHost();
  const card = { id: 'card', name: 'Everyday', isDefault: true, kind: 'card' };
  const list = vi.fn<() => unknown>(() => ({ status: 'ok', paymentMethods: [card], unavailableCount: 0 }));
  host.coordinatorOf('ada').answers.listVirtualCardPaymentMethods = list;
  const { client } = await openTestClient(host, realClock);
  function Picker() {
    const wallet = useWalletMethods('entry', undefined);
    return <MethodPicker wallet={wallet} amount="€1" disabled={false} onChoose={() => {}} />;
  }
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Picker />
    </TambClientProvider>,
  );
  await expect.poll(() => container.textContent).toContain('Everyday');
  list.mockImplementationOnce(() => {
    throw new Error('offline');
  });
  await act(async () => client.stripeLinkPaymentMethods.requestRefresh());
  await expect.poll(() => container.textContent).toContain('may be out of date');
  expect(container.textContent).toContain('Everyday');
  await act(async () => container.querySelector<HTMLElement>('[role="status"] button')?.click());
  await expect.poll(() => container.textContent).not.toContain('may be out of date');
  expect(list).toHaveBeenCalledTimes(3);
});
