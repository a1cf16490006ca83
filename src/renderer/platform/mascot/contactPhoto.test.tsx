import { expect, test, vi } from 'vitest';
import { contactPhotoPng } from './contactPhoto.ts';

test('a photo that can’t be drawn fails, and its canvas memory is freed', async () => {
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue(undefined);
  const canvas = document.createElement('canvas');
  vi.spyOn(canvas, 'getContext').mockReturnValue(null);
  vi.spyOn(document, 'createElement').mockReturnValue(canvas);
  await expect(contactPhotoPng({ shape: 'star', color: 'red' })).rejects.toThrow('canvas context');
  expect([canvas.width, canvas.height]).toEqual([0, 0]);
});
