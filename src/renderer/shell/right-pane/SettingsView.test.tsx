import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../platform/stores/testing/mount.ts';
import { SettingsView } from './SettingsView.tsx';

test('a name that can’t be saved stays in its field, also after the pane was closed', async () => {
  const host = createTestHost();
  const { agentId, answers } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const agent = await vi.waitUntil(() => client.roster.agentNow(agentId));
  const view = (
    <TambClientProvider client={client}>
      <ToastProvider>
        <SettingsView agent={agent} />
      </ToastProvider>
    </TambClientProvider>
  );
  answers.updateAgent = () => {
    throw new Error('No.');
  };
  const pane = await mount(view);
  const fieldOf = ({ container }: typeof pane) => container.querySelector('input')!;
  await act(async () => {
    const field = fieldOf(pane);
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'Wren the Second');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await pane.unmount();

  const again = await mount(view);
  await vi.waitFor(() => expect(again.container.querySelector('[role="alert"]')).not.toBeNull());
  expect(fieldOf(again).value).toBe('Wren the Second');
});
