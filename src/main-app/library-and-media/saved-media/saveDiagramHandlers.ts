import { mkdir, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { MainEdgeHandlers } from '../../hostArea.ts';

const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

/** The browser downloads nothing, so what a page makes for the user is saved here. The page chooses no name. */
export const saveDiagramHandlers = (downloadsFolder: () => string) =>
  ({
    async saveDiagramPng({ bytes }) {
      if (!PNG_SIGNATURE.every((byte, index) => bytes[index] === byte))
        throw new Error('The diagram is not a PNG');
      await saveUnderFreeName(downloadsFolder(), 'mermaid-diagram', '.png', bytes);
    },
  }) satisfies Partial<MainEdgeHandlers>;

async function saveUnderFreeName(
  folder: string,
  stem: string,
  extension: string,
  bytes: Uint8Array,
): Promise<void> {
  await mkdir(folder, { recursive: true });
  for (let copy = 0; ; copy++) {
    const path = join(folder, `${stem}${copy > 0 ? ` (${copy})` : ''}${extension}`);
    await using file = await open(path, 'wx').catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'EEXIST') return null;
      throw error;
    });
    if (!file) continue;
    return await file.writeFile(bytes).catch(async (error: unknown) => {
      await rm(path, { force: true });
      throw error;
    });
  }
}
