import { expect, test } from 'vitest';
import { ClientError } from './clientFailure.ts';
import { createSeededSetting } from './seededSetting.ts';

test('a setting always has a value: it is read once, and again after a failed write', async () => {
  const failure = { code: 'source/refused', boundary: 'host', retry: null } as const;
  const noted: unknown[] = [];
  let reads = 0;
  const setting = createSeededSetting({
    seed: 'seed',
    async read() {
      reads++;
      if (reads === 1) throw new ClientError(failure);
      return 'truth';
    },
    readObserver: { noteSuccess: () => noted.push('success'), noteFailure: (given) => noted.push(given) },
  });
  await Promise.all([setting.connect(), setting.connect(), setting.connect()]);
  expect([reads, setting.snapshots.get()]).toEqual([1, 'seed']);

  await expect(setting.write(() => Promise.reject(new Error('full')))).rejects.toThrow('full');
  await Promise.resolve();
  expect([reads, noted]).toEqual([2, [failure, 'success']]);
  expect(setting.snapshots.get()).toBe('truth');
});
