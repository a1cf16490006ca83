import { basename, extname } from 'node:path';
import type { CodeCache, CodeCacheRead } from '../contracts/boot/stages.ts';
import { isMissingPathError } from '../foundation/errors/errorCause.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';
import { readCodeCache, writeCodeCache } from './codeCache.ts';
import { runHostFile } from './hostFile.ts';
import type { SharedFiles } from './sharedFiles.ts';

export interface BundleOptions {
  bundlePath: string;
  cacheDir: string;
  buildId: string;
  sharedFiles: SharedFiles;
}

export interface BundleRun {
  exports: unknown;
  codeCache: CodeCache;
}

/** Runs a bundle's top level, from the engine's compiled code where that is at hand. */
export function runBundle({ bundlePath, cacheDir, buildId, sharedFiles }: BundleOptions): BundleRun {
  const key = { bundleName: basename(bundlePath, extname(bundlePath)), buildId };
  const cached = readCodeCache(cacheDir, key);
  const { exports, script } = runHostFile(bundlePath, cached, sharedFiles.requireFrom(bundlePath));

  const readBundle = (): CodeCacheRead => {
    if (cached.ok) return { kind: script.cachedDataRejected ? 'rejected' : 'hit' };
    if (isMissingPathError(cached.error)) return { kind: 'absent' };
    return { kind: 'failed', errorClass: errorClassOf(cached.error) };
  };
  const own = readBundle();
  return {
    exports,
    codeCache: {
      get read(): CodeCacheRead {
        return own.kind === 'hit' && !sharedFiles.areKept() ? { kind: 'absent' } : own;
      },
      async persist(folder) {
        await writeCodeCache(folder, key, script.createCachedData());
        await sharedFiles.keep(folder);
      },
    },
  };
}
