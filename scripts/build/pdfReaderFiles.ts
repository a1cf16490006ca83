import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { root } from './root.ts';

const reader = join(root, 'node_modules/pdfjs-dist');
const folders = ['cmaps', 'standard_fonts', 'wasm', 'iccs'];
/** What runs a document's scripts, which nothing here does, and the fallback for where there is no WebAssembly. */
const unused = /^quickjs|nowasm/;

/**
 * Puts beside the pages what the PDF reader loads while it reads: character maps, fonts, decoders and colour profiles.
 */
export const pdfReaderFiles = (): Plugin => ({
  name: 'pdf-reader-files',
  apply: 'build',
  generateBundle() {
    for (const folder of folders)
      for (const file of readdirSync(join(reader, folder)))
        if (!unused.test(file))
          this.emitFile({
            type: 'asset',
            fileName: `pdf-reader/${folder}/${file}`,
            source: readFileSync(join(reader, folder, file)),
          });
  },
});
