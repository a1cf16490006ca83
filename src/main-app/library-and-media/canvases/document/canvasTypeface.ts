import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../../foundation/errors/edgeFailures.ts';
import type { CanvasTypeface } from './canvasStyles.ts';

/** The app's own typefaces, and those that a gate brings. */
const FILES = {
  Tamb: [/^figtree-.*\.woff2$/, /^jetbrains-mono-.*\.woff2$/],
  xvf: [/^inter-.*\.woff2$/, /^source-code-pro-.*\.woff2$/],
} as const;
type TypefaceName = keyof typeof FILES;

/** The typefaces as data, since a frame can't load their files. */
async function readCanvasTypeface(folder: string, name: TypefaceName): Promise<CanvasTypeface | undefined> {
  const files = await readdir(folder).catch(() => []);
  const [sans, mono] = FILES[name].map((pattern) => files.find((file) => pattern.test(file)));
  if (!sans || !mono) return undefined;
  const [sansWoff2Base64, monoWoff2Base64] = await Promise.all(
    [sans, mono].map((file) => readFile(join(folder, file), 'base64')),
  );
  return { name, sansWoff2Base64: sansWoff2Base64!, monoWoff2Base64: monoWoff2Base64! };
}

/** Reads the typeface once. Without it, canvases have the system's own. */
export function createTypefaceReader(
  folder: string,
  name: TypefaceName,
): () => Promise<CanvasTypeface | undefined> {
  let reading: Promise<CanvasTypeface | undefined> | null = null;
  const read = async () => {
    try {
      const typeface = await readCanvasTypeface(folder, name);
      if (!typeface) reportDesktopEdgeFailureClass('canvas-frame', 'typeface-read', 'not_found');
      return typeface;
    } catch (error) {
      reportDesktopEdgeFailure('canvas-frame', 'typeface-read', error);
      return undefined;
    }
  };
  return () => (reading ??= read());
}
