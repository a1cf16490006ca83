import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { createMediaReadTimer } from './mediaReadTimer.ts';

test('a read reports which way gave the file, and how long each way took', async () => {
  let now = 0;
  const record = vi.fn();
  const timed = async (run: (timer: ReturnType<typeof createMediaReadTimer>) => Promise<unknown>) => {
    const timer = createMediaReadTimer({ ...realClock, monotonicNow: () => now }, { record });
    await run(timer);
    timer.finish({ mediaKind: 'image', rendition: 'preview', outcome: 'read' });
    return record.mock.lastCall?.[2];
  };
  const lasting = async <Value>(ms: number, value: Value) => {
    await Promise.resolve();
    now += ms;
    return value;
  };
  const found = { status: 'read', value: null } as const;
  expect(await timed((timer) => timer.store(lasting(5, { ...found, fromCache: true })))).toMatchObject({
    via: 'cache',
    store_ms: 5,
    duration_ms: 5,
  });
  const viaServer = await timed(async (timer) => {
    await timer.store(lasting(1, { status: 'failed' }));
    await timer.wake(lasting(20, null));
    await timer.server(lasting(3, found));
  });
  expect(viaServer).toMatchObject({ via: 'server', store_ms: 1, box_wake_ms: 20, server_ms: 3 });
});
