import { expect, test } from 'vitest';
import { createLoadableResource } from './loadableResource.ts';

test('load waits for a settled snapshot that is younger than the last expiry and the last failure', async () => {
  let reads = 0;
  const resource = createLoadableResource({
    label: 'Reading the machines',
    async read() {
      reads++;
      if (reads === 1) resource.expire();
      if (reads === 3) throw new Error('no line');
      return reads;
    },
  });
  await resource.load();
  await resource.load();
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 2 });

  resource.expire();
  await resource.load();
  expect(resource.snapshots.get()).toMatchObject({ status: 'failed', previous: 2 });

  await resource.load();
  expect(resource.snapshots.get()).toEqual({ status: 'ready', value: 4 });
});
