import { expect, test } from 'vitest';
import { readWords, words } from './packets.ts';
import type { SystemWindow } from './systemWindow.ts';
import { keepWindowIcon } from './windowIcon.ts';

test('the app’s icon replaces every icon that the browser sets, even one of the same size', async () => {
  const ours = words(2, 2, 7, 7, 7, 7);
  let worn = words(2, 2, 9, 9, 9, 9);
  let tell = () => {};
  let writes = 0;
  const properties = {
    read: async () => readWords(worn),
    async writeWords(_id: number, _name: string, _type: string, pixels: Buffer) {
      worn = pixels;
      writes += 1;
      tell();
    },
    onChanged: (_id: number, _name: string, fn: () => void) => ((tell = fn), () => {}),
  };
  await keepWindowIcon({ id: 7, properties } as unknown as SystemWindow, ours);
  expect(worn).toBe(ours);
  worn = words(1, 1, 9);
  tell();
  await expect.poll(() => worn).toBe(ours);
  expect(writes).toBe(2);
});
