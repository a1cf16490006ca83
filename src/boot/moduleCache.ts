import { existsSync } from 'node:fs';
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { fileNameOf, MODULES } from './codeCache.ts';

/** Keeps the compiled code of the files that the bundles load, once the first run has made the folder. */
export function keepCompiledModules(cacheDir: string, buildId: string): void {
  // The folder is a guess. If it is wrong, it must not be created.
  if (existsSync(cacheDir)) enableCompileCache(join(cacheDir, fileNameOf({ bundleName: MODULES, buildId })));
}
