import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { FirstRun } from '../FirstRun.tsx';

test.each([
  ['waits for Enter', {}, 'Sign in'],
  ['takes no key from somebody whose sign-in has expired as they typed', { cause: 'sign-in-expired' }, ''],
])('the sign-in button %s', async (_, why, focused) => {
  const host = createTestHost(null);
  host.handlers.getMivrenAuthStatus = () => ({ kind: 'logged-out', ...why });
  const { client } = await openTestClient(host, createManualClock());
  const { container } = await mount(
    <TambClientProvider client={client}>
      <FirstRun isSignedIn={false} />
    </TambClientProvider>,
  );
  expect(container.querySelector('button')?.textContent).toBe('Sign in');
  expect(document.activeElement?.closest('button')?.textContent ?? '').toBe(focused);
});
