import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { bootMain } from './bootMain.ts';
import { CODE_CACHE_FOLDER } from '../contracts/boot/stages.ts';
import { guessDataFolder } from './guessDataFolder.ts';
import { loadAhead } from './loadAhead.ts';
import { keepCompiledModules } from './moduleCache.ts';
import { runBundle } from './runBundle.ts';
import { createSharedFiles } from './sharedFiles.ts';

/** Runs the bundles that lie in the loader's own folder. */
export async function startHost(folder: string): Promise<void> {
  const cacheDir = join(guessDataFolder(process.platform, process.env), CODE_CACHE_FOLDER);
  const buildId = readFileSync(join(folder, 'build-id'), 'utf8');
  keepCompiledModules(cacheDir, buildId);
  const sharedFiles = createSharedFiles({ cacheDir, buildId });
  try {
    const listPath = join(folder, 'ahead.json');
    await bootMain({
      loadAhead: () => loadAhead(listPath, sharedFiles.requireFrom(listPath)),
      runBundle: (name) =>
        runBundle({ bundlePath: join(folder, `${name}.js`), cacheDir, buildId, sharedFiles }),
    });
  } catch (error) {
    // There is no window yet that could show the error.
    console.error(error);
    process.exit(1);
  }
}
