import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { createJpegRenditionRenderer } from './jpegRenderer.ts';
import { createRenderPriorityGate } from './priorityGate.ts';
import { createImageRenditionRenderer } from './renditionRenderer.ts';

const { pictures } = createRuntimeDouble().runtime;
const rendererWith = (jpeg = createJpegRenditionRenderer()) =>
  createImageRenditionRenderer({ pictures, jpeg, clock: realClock });
const renderers = [rendererWith(), rendererWith({ render: () => Promise.reject(new Error('no library')) })];

/** Black, and white in the corner where its pixels begin. */
const photoStoredAs = (orientation: number) =>
  sharp({ create: { width: 64, height: 32, channels: 3, background: 'white' } })
    .extend({ right: 64, bottom: 32, background: 'black' })
    .withMetadata({ orientation })
    .jpeg()
    .toBuffer();

test.each([
  [1, 'top left'],
  [2, 'top right'],
  [3, 'bottom right'],
  [4, 'bottom left'],
  [5, 'top left'],
  [6, 'top right'],
  [7, 'bottom right'],
  [8, 'bottom left'],
])('a photo of orientation %i begins at the %s with both renderers', async (orientation, corner) => {
  for (const { render } of renderers) {
    const { dataUrl, ...facts } = (await render(await photoStoredAs(orientation), 'a.jpg', 'tile-32'))!;
    expect(facts).toEqual({
      scale: 0.5,
      ...(orientation < 5 ? { width: 128, height: 64 } : { width: 64, height: 128 }),
    });
    const shown = sharp(Buffer.from(dataUrl.replace('data:image/jpeg;base64,', ''), 'base64')).autoOrient();
    const quarters = await shown.resize(2, 2, { fit: 'fill' }).greyscale().raw().toBuffer();
    expect(
      ['top left', 'top right', 'bottom left', 'bottom right'][quarters.findIndex((grey) => grey > 128)],
    ).toBe(corner);
  }
});

test('visible pictures are rendered before prefetched ones', async () => {
  const gate = createRenderPriorityGate();
  const started: string[] = [];
  for (const priority of ['prefetch', 'prefetch', 'visible', 'visible'] as const)
    void gate.acquire(priority).then(() => started.push(priority));
  gate.release('prefetch');
  await vi.waitFor(() => expect(started).toEqual(['prefetch', 'visible', 'visible']));
});
