import { expect, test } from 'vitest';
import { stageIntoTurn } from './stageIntoTurn.ts';

test('files added while others are still uploading can’t exceed the message’s limit', async () => {
  const staged: { name: string; size: number }[] = [];
  const arriving = new Set<File>();
  const host = Promise.withResolvers<void>();
  const add = (count: number) =>
    stageIntoTurn({
      files: Array.from({ length: count }, (_, index) => new File(['x'], `${index}.txt`)),
      staged,
      arriving,
      storeUploads: true,
      stage: (name) => host.promise.then(() => ({ ok: true, path: `/${name}` })),
      onLanded: ({ path }) => staged.push({ name: path, size: 1 }),
    });
  const batches = [add(8), add(8)];
  host.resolve();
  expect(await Promise.all(batches)).toEqual([null, '6 files were left out: a message can hold 10.']);
  expect([staged.length, arriving.size]).toEqual([10, 0]);
});
