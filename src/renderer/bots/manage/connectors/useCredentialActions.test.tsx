import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { useCredentialActions } from './useCredentialActions.ts';

test.each([
  [
    'nobody can tell which accounts there are',
    () => Promise.reject(new Error('offline')),
    'Couldn’t find out',
  ],
  ['the user may have only the product’s own', () => ({ servers: [] }), 'isn’t available for your account'],
])('no account is lent while %s', async (_, getMcpState, told) => {
  const host = createTestHost();
  const attach = vi.fn(() => ({ plugins: [] }));
  Object.assign(host.handlers, { getMcpState, getTambAccess: () => ({ orvoConnectorsOnly: true }) });
  host.handlers.attachOrvoBotAgentDelegatedCredential = attach;
  const { client } = await openTestClient(host, createManualClock());
  const actions: { run?: ReturnType<typeof useCredentialActions>['run'] } = {};
  const Probe = () => {
    actions.run = useCredentialActions({ id: 'wren', name: 'Wren' }, () => {}).run;
    return null;
  };
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <Probe />
      </ToastProvider>
    </TambClientProvider>,
  );
  client.alert.shown.subscribe(() => client.alert.shown.get()?.answer(true));
  await act(async () =>
    actions.run!({ pluginId: '7', name: 'Calendar', displayName: '' } as BotPlugin, 'share-my-account'),
  );
  await vi.waitFor(() => expect(document.body.textContent).toContain(told));
  expect(attach).not.toHaveBeenCalled();
});
