import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { bootMain } from './bootMain.ts';
import { CODE_CACHE_FOLDER } from '../contracts/boot/stages.ts';
import { guessDataFolder } from './guessDataFolder.ts';
import { createHostFiles } from './hostFiles.ts';
import { loadAhead } from './loadAhead.ts';
import { keepCompiledModules } from './moduleCache.ts';

/** Runs the bundles that lie in the loader's own folder. */
export async function startHost(folder: string): Promise<void> {
  const cacheDir = join(guessDataFolder(process.platform, process.env), CODE_CACHE_FOLDER);
  const buildId = readFileSync(join(folder, 'build-id'), 'utf8');
  keepCompiledModules(cacheDir, buildId);
  const { load, codeCache } = createHostFiles({ folder, cacheDir, buildId });
  try {
    await bootMain({
      loadAhead: () => loadAhead(join(folder, 'ahead.json'), load),
      runBundle: (name) => load(`./${name}.js`),
      codeCache,
    });
  } catch (error) {
    // There is no window yet that could show the error.
    console.error(error);
    process.exit(1);
  }
}
