import { expect, test, vi } from 'vitest';
import type { StagingResult } from '../../../contracts/host/attachments.ts';
import { stageUploads } from './stageUploads.ts';

const limits = {
  forName: (name: string) => (name.endsWith('.mp4') ? 3 * 1024 ** 2 : 1024 ** 2),
  video: 3 * 1024 ** 2,
};
const fileOf = (name: string, sizeBytes = 1) =>
  new File([new Uint8Array(sizeBytes)], name, { type: 'image/png' });

function batch(files: File[], stage: (name: string) => Promise<StagingResult>) {
  const memory = { rememberName: vi.fn(), rememberSize: vi.fn() };
  const onLanded = vi.fn();
  return { onLanded, memory, done: stageUploads({ files, stage, onLanded, memory, limits }) };
}

test('each upload that lands reports which later files had landed before it', async () => {
  const waits = new Map<string, () => void>();
  const { done, onLanded, memory } = batch([fileOf('a'), fileOf(''), fileOf('c')], (name) => {
    const { promise, resolve } = Promise.withResolvers<StagingResult>();
    waits.set(name, () => resolve({ ok: true, path: `/${name}` }));
    return promise;
  });
  for (const name of ['attachment.png', 'a', 'c']) {
    waits.get(name)!();
    await new Promise(setImmediate);
  }
  expect(await done).toEqual({ notice: null });
  expect(onLanded.mock.calls.flat()).toEqual([
    { path: '/attachment.png', landedMatesDroppedAfter: [] },
    { path: '/a', landedMatesDroppedAfter: ['/attachment.png'] },
    { path: '/c', landedMatesDroppedAfter: [] },
  ]);
  expect(memory.rememberSize).toHaveBeenCalledWith('/a', 1);
});

const [big, bigVideo] = [fileOf('big.png', 1024 ** 2 + 1), fileOf('big.mp4', 3 * 1024 ** 2 + 1)];

test.each([
  ['one too large', [big, fileOf('fine.png')], '“big.png” is too large. It can be up to 1 MB.'],
  ['one failed', [fileOf('broken.png')], 'Couldn’t attach “broken.png”. Try again.'],
  ['all too large', [big, bigVideo], '2 files are too large. Files can be up to 1 MB, videos up to 3 MB.'],
  ['mixed reasons', [big, fileOf('broken.png')], 'Couldn’t attach 2 files. Try again.'],
])('the notice for %s', async (_, files, notice) => {
  const stage = vi.fn(async (name: string): Promise<StagingResult> => {
    if (name === 'broken.png') throw new Error('disk full');
    return { ok: true, path: `/${name}` };
  });
  expect(await batch(files, stage).done).toEqual({ notice });
  expect(stage).not.toHaveBeenCalledWith('big.png', expect.anything());
});
