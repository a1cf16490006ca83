import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { GatewayConnection } from './connection.ts';
import { noticingSlowWakes } from './personCall.ts';

test.each([
  { path: 'sendPrompt', waitMs: 2000, isWake: true },
  { path: 'sendPrompt', waitMs: 100, isWake: false },
  { path: 'gateway', waitMs: 2000, isWake: false },
])('only a person’s long wait for a connection counts as a wake: %j', async ({ path, waitMs, isWake }) => {
  const clock = createManualClock();
  const way = Promise.withResolvers<GatewayConnection>();
  let wakes = 0;
  const resolve = noticingSlowWakes(() => way.promise, { clock, onWaking: () => wakes++ });
  const settled = resolve(path);
  await clock.advance(waitMs);
  way.resolve({ baseUrl: '', headers: {}, accountScope: '' });
  await settled;
  await clock.advance(5000);
  expect(wakes).toBe(Number(isWake));
});
