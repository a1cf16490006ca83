import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTestHost } from '../testing/testHost.ts';
import { assembleDesktopClient } from '../transport/desktopClient.ts';
import { accountSlotOf, createAuthStore } from './auth.ts';

test('who is signed in counts once the host answers, however early it was told', async () => {
  const host = createTestHost();
  const clock = createManualClock();
  const { getMivrenAuthStatus } = host.handlers;
  host.handlers.getMivrenAuthStatus = () => Promise.reject(new Error('starting'));
  const auth = createAuthStore({ desktop: assembleDesktopClient(host.bridge), clock });
  host.signIn('ada');
  await vi.waitFor(() => expect(clock.pendingMs()).toHaveLength(1));
  expect(accountSlotOf(auth.snapshots.get())).toBeUndefined();

  // The event that ends the start may have come before anybody listened.
  host.handlers.getMivrenAuthStatus = getMivrenAuthStatus!;
  await clock.advance(500);
  await vi.waitFor(() => expect(accountSlotOf(auth.snapshots.get())).toBe('ada'));
  host.signIn(null);
  expect(accountSlotOf(auth.snapshots.get())).toBeNull();
  auth.dispose();
});
