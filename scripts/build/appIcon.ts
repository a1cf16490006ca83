import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import type { Plugin } from 'vite';
import { ICON_PATH, ICON_PIXELS_PATH } from '../../src/desktop-runtime/chromium/schemes/addresses.ts';
import { root } from './root.ts';

const SIZE = 128;

/** Puts the app's icon where the runtime looks for its windows' icon. */
export const appIcon = (): Plugin => ({
  name: 'app-icon',
  async generateBundle() {
    const drawing = readFileSync(join(root, 'src/renderer/platform/app-kit/icons/appIcon.svg'));
    this.emitFile({ type: 'asset', fileName: ICON_PATH.slice(1), source: drawing });
    this.emitFile({ type: 'asset', fileName: ICON_PIXELS_PATH.slice(1), source: await pixelsOf(drawing) });
  },
});

/** As the X server takes them: width and height, then blue, green, red and alpha for each pixel. */
async function pixelsOf(drawing: Buffer): Promise<Buffer> {
  const pixels = await sharp(drawing).resize(SIZE).ensureAlpha().raw().toBuffer();
  for (let at = 0; at < pixels.length; at += 4) pixels.subarray(at, at + 3).reverse();
  return Buffer.concat([Buffer.from(Uint32Array.of(SIZE, SIZE).buffer), pixels]);
}
