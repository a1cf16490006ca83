import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { newDropSeries } from './dropCounters.ts';
import type { LogEntry } from './logEntry.ts';
import { createStructuredLogShipper, type ShipperState } from './structuredLogShipper.ts';

test('lost entries are reported until the service knows of them, even with nothing else to send or after a new start', async () => {
  const clock = createManualClock();
  const told: LogEntry[][] = [];
  let isOnline = false;
  const start = (resumed?: ShipperState) =>
    createStructuredLogShipper({
      name: 'test',
      tags: {},
      tellsOfLosses: true,
      resumed,
      async submit(entries) {
        if (!isOnline) throw new Error('offline');
        told.push([...entries]);
        return { logsProcessed: entries.length, logsDropped: 0 };
      },
      clock,
    });
  const tooOld = { id: 'a', level: 'info' as const, event: 'tamb.send', fields: {}, timestampMs: 0 };
  const first = start({ series: newDropSeries(), entries: [tooOld] });
  await clock.advance(0);
  const left = first.state();
  first.abandon();
  expect(left.entries).toEqual([]);

  const second = start(left);
  await clock.advance(60_000);
  isOnline = true;
  await clock.advance(15 * 60_000);
  expect(told.flat().map(({ event, fields }) => [event, fields.reason, fields.count])).toEqual([
    ['tamb.telemetry.dropped', 'replay_expired', 1],
  ]);
  expect(clock.pendingMs()).toEqual([]);
  second.abandon();
});

test('whoever asks hears once of each entry whether it has arrived', async () => {
  const clock = createManualClock();
  let isOnline = false;
  const shipper = createStructuredLogShipper({
    name: 'test',
    tags: {},
    async submit() {
      if (!isOnline) throw new Error('offline');
      return undefined;
    },
    clock,
  });
  const ends: string[] = [];
  const enqueue = (name: string, timestampMs?: number) =>
    shipper.enqueue('info', 'tamb.send', {}, timestampMs, (end) => ends.push(`${name} ${end}`));
  enqueue('old', clock.now() - 25 * 60 * 60_000);
  enqueue('new');
  await shipper.flushNow();
  expect(ends).toEqual(['old dropped']);
  isOnline = true;
  await shipper.flushNow();
  enqueue('last');
  shipper.abandon();
  enqueue('late');
  expect(ends).toEqual(['old dropped', 'new delivered', 'last dropped', 'late dropped']);
});

test('whoever keeps what waits hears of each look, also between two attempts, and nothing after the end', async () => {
  const clock = createManualClock();
  const onSettled = vi.fn();
  const submit = vi.fn().mockRejectedValue(new Error('offline'));
  const shipper = createStructuredLogShipper({ name: 'test', tags: {}, submit, ticks: { onSettled }, clock });
  shipper.enqueue('info', 'tamb.send', {});
  await clock.advance(10 * 60_000);
  expect(onSettled).toHaveBeenCalledTimes(20);
  expect(submit.mock.calls.length).toBeLessThan(10);

  const { promise, reject } = Promise.withResolvers<never>();
  submit.mockReturnValue(promise);
  const attempts = submit.mock.calls.length;
  while (submit.mock.calls.length === attempts) await clock.advance(30_000);
  onSettled.mockClear();
  shipper.abandon();
  reject(new Error('offline'));
  await clock.advance(60_000);
  expect(onSettled).not.toHaveBeenCalled();
});
