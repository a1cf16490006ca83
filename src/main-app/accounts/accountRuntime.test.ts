import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createAccountRuntime } from './accountRuntime.ts';

test('waiting for the account ends even if the box never answers', async () => {
  const clock = createManualClock();
  const never = () => new Promise<never>(() => {});
  const runtime = createAccountRuntime({
    teamPolicy: { start() {}, load: async () => null } as never,
    messages: { claimMessagesEnabledMirror: () => () => true, mirror: never },
    readTeamAdminSettings: never,
    resyncLocalToolPermissions: never,
    clock,
  });
  runtime.observe({ kind: 'logged-in', authId: 'ada', profileReady: true });
  const idle = runtime.whenIdle();
  await clock.advance(15_000);
  await expect(idle).resolves.toBeUndefined();
});
