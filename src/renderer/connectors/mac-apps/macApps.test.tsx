import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { MacAppRows } from './MacAppsList.tsx';
import { messagesConnectionOf } from './messagesConnection.ts';

test('a permission that couldn’t be asked for offers another try, until only the settings can give it', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh');
  const host = createTestHost();
  let state = 'needs_permission';
  Object.assign(host.handlers, {
    readDeviceToolPermission: () => state,
    requestDeviceToolPermission() {
      throw new Error('The helper is gone');
    },
  });
  const clock = createManualClock();
  const { client } = await openTestClient(host, clock);
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  root.render(
    <TambClientProvider client={client}>
      <MacAppRows apps={['notes']} connectedBadge="Connected" labelledBy="" onOpenApp={() => {}} />
    </TambClientProvider>,
  );
  const button = (name: string) =>
    vi.waitUntil(() => [...page.querySelectorAll('button')].find(({ textContent }) => textContent === name));
  (await button('Connect')).click();
  await button('Retry');
  expect(page.textContent).toContain('Couldn’t ask for the permission');
  state = 'denied';
  dispatchEvent(new Event('focus'));
  await button('Open settings');
  expect(page.textContent).not.toContain('Couldn’t ask');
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
