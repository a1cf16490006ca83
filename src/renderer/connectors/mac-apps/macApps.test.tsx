import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { MailDetail } from './detail/MailDetail.tsx';
import { MacAppRows } from './MacAppsList.tsx';
import { messagesConnectionOf } from './messagesConnection.ts';

/** The view on a Mac whose permissions are what the test says. */
async function openOnMac(view: ReactNode, requestDeviceToolPermission: () => string) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh');
  const host = createTestHost();
  let state = 'needs_permission';
  Object.assign(host.handlers, { readDeviceToolPermission: () => state, requestDeviceToolPermission });
  const { client } = await openTestClient(host, createManualClock());
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  root.render(<TambClientProvider client={client}>{view}</TambClientProvider>);
  return {
    page,
    button: (name: string) =>
      vi.waitUntil(() =>
        [...page.querySelectorAll('button')].find(({ textContent }) => textContent === name),
      ),
    refuse() {
      // The system's question has the focus meanwhile.
      const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
      dispatchEvent(new Event('blur'));
      state = 'denied';
      hasFocus.mockReturnValue(true);
      dispatchEvent(new Event('focus'));
    },
  };
}

test('a permission that couldn’t be asked for offers another try, until only the settings can give it', async () => {
  const rows = <MacAppRows apps={['notes']} connectedBadge="Connected" labelledBy="" onOpenApp={() => {}} />;
  const { page, button, refuse } = await openOnMac(rows, () => {
    throw new Error('The helper is gone');
  });
  (await button('Connect')).click();
  await button('Retry');
  expect(page.textContent).toContain('Couldn’t ask for the permission');
  refuse();
  await button('Open settings');
  expect(page.textContent).not.toContain('Couldn’t ask');
});

test('whoever refuses macOS’s question about Mail isn’t told to wait for it', async () => {
  const { page, button, refuse } = await openOnMac(<MailDetail />, () => 'needs_permission');
  (await button('Connect')).click();
  await vi.waitFor(() => expect(page.textContent).toContain('Waiting for macOS'));
  refuse();
  await button('Open settings');
  expect(page.textContent).not.toContain('Waiting for macOS');
});

test('Messages is connected once all is granted that was chosen', () => {
  const kindOf = (
    read: boolean,
    send: boolean,
    fullDiskAccess: boolean,
    automation: 'granted' | 'not-asked',
  ) =>
    messagesConnectionOf({
      capabilities: { read, send },
      permissions: { fullDiskAccess, automation, contacts: 'denied' },
    }).kind;
  expect([
    kindOf(false, false, true, 'granted'),
    kindOf(true, false, false, 'granted'),
    kindOf(true, true, true, 'not-asked'),
    kindOf(true, false, true, 'not-asked'),
  ]).toEqual(['set-up', 'open-settings', 'connect', 'connected']);
});
