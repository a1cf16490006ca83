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

/** Opens the view on a Mac with the permissions that the test sets. */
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

test('if asking for a permission fails, it can be retried until only the settings can grant it', async () => {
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

test('after a user denies access to Mail, the page no longer says it is waiting for macOS', async () => {
  const { page, button, refuse } = await openOnMac(<MailDetail />, () => 'needs_permission');
  (await button('Connect')).click();
  await vi.waitFor(() => expect(page.textContent).toContain('Waiting for macOS'));
  refuse();
  await button('Open settings');
  expect(page.textContent).not.toContain('Waiting for macOS');
});

test('Messages counts as connected once every permission for the chosen features is granted', () => {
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
