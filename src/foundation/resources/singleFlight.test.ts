import { expect, test } from 'vitest';
import { createSingleFlight } from './singleFlight.ts';

function createRuns() {
  const reads: PromiseWithResolvers<string>[] = [];
  const installed: string[] = [];
  const flight = createSingleFlight<string>({
    read() {
      const read = Promise.withResolvers<string>();
      reads.push(read);
      return read.promise;
    },
    install: (value) => installed.push(value),
  });
  return { reads, installed, flight };
}

test('runs share one read, and only the newest read counts', async () => {
  const { reads, installed, flight } = createRuns();
  const joined = [flight.run(), flight.run()];
  const latest = flight.runLatest();
  reads[0]?.resolve('old');
  await Promise.all(joined);
  expect([installed, flight.isInFlight]).toEqual([[], true]);
  reads[1]?.resolve('new');
  await latest;
  expect([installed, reads.length, flight.isInFlight]).toEqual([['new'], 2, false]);
});

test('a failed read rejects for its callers, unless it was superseded', async () => {
  const { reads, flight } = createRuns();
  const superseded = flight.run();
  flight.supersede();
  const failing = flight.run();
  for (const read of reads) read.reject(new Error('offline'));
  await superseded;
  await expect(failing).rejects.toThrow('offline');

  flight.dispose();
  await flight.run();
  expect(reads).toHaveLength(2);
});
