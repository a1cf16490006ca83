import { existsSync } from 'node:fs';
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { modulesFolderOf } from './codeCache.ts';

/** Keeps the compiled code of packages, once the first run has made the folder. Node fills it as the process ends. */
export function keepCompiledModules(cacheDir: string, buildId: string): void {
  // The folder is a guess. If it is wrong, it must not be created.
  if (existsSync(cacheDir)) enableCompileCache(join(modulesFolderOf(cacheDir, buildId), 'packages'));
}
