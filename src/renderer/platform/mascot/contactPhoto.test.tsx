import { expect, test, vi } from 'vitest';
import { contactPhotoPng } from './contactPhoto.ts';

test('a photo that cannot be drawn fails, and gives its pixels back', async () => {
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue(undefined);
  const canvas = document.createElement('canvas');
  vi.spyOn(canvas, 'getContext').mockReturnValue(null);
  vi.spyOn(document, 'createElement').mockReturnValue(canvas);
  await expect(contactPhotoPng({ shape: 'star', color: 'red' })).rejects.toThrow('canvas context');
  expect([canvas.width, canvas.height]).toEqual([0, 0]);
});
