import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ConnectionSnapshot } from './connection.ts';
import { createLineWatch } from './lineWatch.ts';

function watchLine() {
  const clock = createManualClock();
  const lines = createCell({
    transport: 'down' as ConnectionSnapshot['transport'],
    isStreamLive: false,
    isServerFeedLive: false,
    isWayUnknown: false,
  });
  const change = (fields: Partial<ConnectionSnapshot>) =>
    lines.update((before) => ({ ...before, ...fields }));
  return { clock, change, ...createLineWatch('isStreamLive', lines, clock) };
}

test('each time the line breaks, it gets a moment to come back', async () => {
  const { clock, change, isSettling } = watchLine();
  change({ isStreamLive: true });
  change({ isStreamLive: false });
  await clock.advance(2000);
  change({ isStreamLive: true });
  change({ isStreamLive: false });
  await clock.advance(2000);
  expect(isSettling.get()).toBe(true);
  await clock.advance(1000);
  expect(isSettling.get()).toBe(false);
});

test('each account’s line gets time to open, even after a late coordinator, but not again after a failure', async () => {
  const { clock, change, isSettling, connect, reset } = watchLine();
  connect();
  await clock.advance(5000);
  change({ transport: 'connected' });
  await clock.advance(5000);
  expect(isSettling.get()).toBe(true);
  await clock.advance(2000);
  expect(isSettling.get()).toBe(false);
  change({ transport: 'down' });
  change({ transport: 'connected' });
  expect(isSettling.get()).toBe(false);
  reset();
  expect(isSettling.get()).toBe(true);
});

test('a start without the backend is reported at once', () => {
  const { change, isSettling, connect } = watchLine();
  connect();
  change({ transport: 'connected' });
  change({ isWayUnknown: true });
  expect(isSettling.get()).toBe(false);
});
