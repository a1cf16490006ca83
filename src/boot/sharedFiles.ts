import { promises as files, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, dirname, join } from 'node:path';
import type { Script } from 'node:vm';
import { attemptSync } from '../foundation/attemptSync.ts';
import { writeFileAtomic } from '../foundation/durable/atomicWrite.ts';
import { modulesFolderOf } from './codeCache.ts';
import { runHostFile } from './hostFile.ts';

/** The files that the bundles load, each once for all of them. */
export interface SharedFiles {
  /** Loads as the file of this path would: its neighbours by their relative names, and packages. */
  requireFrom(path: string): (name: string) => unknown;
  /** Whether the next start will find the compiled code of all that has been loaded. */
  areKept(): boolean;
  keep(cacheDir: string): Promise<void>;
}

/**
 * Keeps the files' compiled code as it is some time after the start. Node would keep only what runs while a file loads,
 * and compile anew in each start whatever is called later.
 */
export function createSharedFiles({ cacheDir, buildId }: { cacheDir: string; buildId: string }): SharedFiles {
  const unkept = new Map<string, Script>();
  const codeFileOf = (folder: string, path: string) =>
    join(modulesFolderOf(folder, buildId), `${basename(path)}.cache`);

  function load(path: string): unknown {
    const running = createRequire(path).cache[path];
    if (running) return running.exports;
    const cached = attemptSync(() => readFileSync(codeFileOf(cacheDir, path)));
    const { exports, script } = runHostFile(path, cached, requireFrom(path));
    if (!cached.ok || script.cachedDataRejected) unkept.set(path, script);
    return exports;
  }

  function requireFrom(path: string) {
    const loadPackage = createRequire(path);
    return (name: string): unknown =>
      name.startsWith('.') ? load(join(dirname(path), name)) : loadPackage(name);
  }

  return {
    requireFrom,
    areKept: () => unkept.size === 0,
    async keep(folder) {
      const kept = Array.from(unkept, ([path, script]) => ({ path, code: script.createCachedData() }));
      if (kept.length === 0) return;
      unkept.clear();
      await files.mkdir(modulesFolderOf(folder, buildId), { recursive: true });
      for (const { path, code } of kept) await writeFileAtomic(codeFileOf(folder, path), code);
    },
  };
}
