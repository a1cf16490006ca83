import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { GatewayConnection } from './connection.ts';
import { noticingSlowWakes } from './personCall.ts';

test.each([
  { path: 'sendPrompt', waitMs: 2000, fails: false, told: [true] },
  { path: 'sendPrompt', waitMs: 2000, fails: true, told: [true, false] },
  { path: 'sendPrompt', waitMs: 100, fails: false, told: [] },
  { path: 'gateway', waitMs: 2000, fails: false, told: [] },
])(
  'only a person’s long wait for a connection counts as a wake: %j',
  async ({ path, waitMs, fails, told }) => {
    const clock = createManualClock();
    const way = Promise.withResolvers<GatewayConnection>();
    const changes: boolean[] = [];
    const resolve = noticingSlowWakes(() => way.promise, { clock, onWakeChanged: (is) => changes.push(is) });
    const settled = Promise.allSettled([resolve(path)]);
    await clock.advance(waitMs);
    if (fails) way.reject(new Error('no way'));
    else way.resolve({ baseUrl: '', headers: {}, accountScope: '' });
    await settled;
    await clock.advance(5000);
    expect(changes).toEqual(told);
  },
);
