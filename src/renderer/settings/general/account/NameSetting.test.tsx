import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { NameSetting } from './NameSetting.tsx';

test.each(['before', 'after'])('a name whose saving fails %s the settings close is told of', async (when) => {
  const host = createTestHost();
  const answer = Promise.withResolvers<never>();
  host.handlers.updateMivrenAccountName = () => answer.promise;
  const { client } = await openTestClient(host, createManualClock());
  const viewOf = (isOpen: boolean) => (
    <TambClientProvider client={client}>
      <ToastProvider>{isOpen && <NameSetting name="Ada" />}</ToastProvider>
    </TambClientProvider>
  );
  const page = await mount(viewOf(true));
  const field = page.container.querySelector('input')!;
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'Ada Byron');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await act(async () => field.dispatchEvent(new Event('focusout', { bubbles: true })));
  const fail = () => act(async () => answer.reject(new Error('No.')));
  const toast = () => document.querySelector('.tamb-toast-stack')?.textContent;

  if (when === 'before') await fail();
  if (when === 'before') await vi.waitFor(() => expect(page.container.textContent).toContain('save'));
  expect(toast()).toBeUndefined();
  await page.render(viewOf(false));
  if (when === 'after') await fail();
  await vi.waitFor(() => expect(toast()).toContain('Ada Byron'));
});
