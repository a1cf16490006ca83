import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { bootMain } from './bootMain.ts';
import { CODE_CACHE_FOLDER } from '../contracts/boot/stages.ts';
import { guessDataFolder } from './guessDataFolder.ts';
import { loadAhead } from './loadAhead.ts';
import { keepCompiledModules } from './moduleCache.ts';
import { runBundle } from './runBundle.ts';

/** Runs the bundles that lie in the loader's own folder. */
export async function startHost(folder: string): Promise<void> {
  const cacheDir = join(guessDataFolder(process.platform, process.env), CODE_CACHE_FOLDER);
  const buildId = readFileSync(join(folder, 'build-id'), 'utf8');
  keepCompiledModules(cacheDir, buildId);
  try {
    await bootMain({
      loadAhead: () => loadAhead(join(folder, 'ahead.json')),
      runBundle: (name) => runBundle({ bundlePath: join(folder, `${name}.js`), cacheDir, buildId }),
    });
  } catch (error) {
    // There is no window yet that could show the error.
    console.error(error);
    process.exit(1);
  }
}
