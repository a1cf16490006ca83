import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createSession } from '../root/session.ts';
import { createTestHost } from '../testing/testHost.ts';
import { assembleDesktopClient } from '../transport/desktopClient.ts';
import { createAuthStore } from './auth.ts';

test('a failed sign-in shows its error, although the call to the host succeeds', async () => {
  const host = createTestHost(null);
  const refusal = { kind: 'logged-out', cause: 'login-did-not-finish', errorMessage: 'Try again.' };
  host.handlers.loginMivren = () => refusal;
  const auth = createAuthStore({
    ...createSession(),
    desktop: assembleDesktopClient(host.bridge),
    clock: createManualClock(),
  });
  await vi.waitUntil(() => auth.snapshots.get().isLoaded);

  await auth.login();
  expect(auth.snapshots.get()).toMatchObject({ isPending: false, error: { message: 'Try again.' } });
  host.signIn('ada');
  expect(auth.snapshots.get().error).toBeNull();
  auth.dispose();
});
