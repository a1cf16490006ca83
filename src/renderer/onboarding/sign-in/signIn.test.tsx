import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { FirstRun } from '../FirstRun.tsx';

test.each([
  ['waits for Enter', {}, 'Sign in'],
  ['takes no key from who was typing as their sign-in expired', { cause: 'sign-in-expired' }, ''],
])('the sign-in button %s, and has the focus again after a cancelled sign-in', async (_, why, focused) => {
  const host = createTestHost(null);
  host.handlers.getMivrenAuthStatus = () => ({ kind: 'logged-out', ...why });
  const { client } = await openTestClient(host, createManualClock());
  const { container } = await mount(
    <TambClientProvider client={client}>
      <FirstRun isSignedIn={false} />
    </TambClientProvider>,
  );
  const button = () => container.querySelector('button');
  const focusedText = () => document.activeElement?.closest('button')?.textContent ?? '';
  expect(button()?.textContent).toBe('Sign in');
  expect(focusedText()).toBe(focused);

  const cancelled = Promise.withResolvers<unknown>();
  host.handlers.loginMivren = () => cancelled.promise;
  const flight = { kind: 'waiting-for-browser', flow: 'sign-in', loginUrl: 'https://login.example' };
  await act(async () => {
    button()?.click();
    host.emit('mivren-login-flight-changed', flight);
  });
  expect(focusedText()).toBe('Open the page again');
  await act(async () => {
    host.emit('mivren-login-flight-changed', null);
    cancelled.resolve({ kind: 'logged-out', ...why });
  });
  expect(focusedText()).toBe('Sign in');
});
