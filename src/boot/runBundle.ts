import { readFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { basename, dirname, extname } from 'node:path';
import { constants, Script } from 'node:vm';
import { isMissingPathError } from '../foundation/errors/errorCause.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';
import { invariant } from '../foundation/errors/invariant.ts';
import { readCodeCache, writeCodeCache } from './codeCache.ts';
import type { CodeCache, CodeCacheRead } from '../contracts/boot/stages.ts';

export interface BundleOptions {
  bundlePath: string;
  cacheDir: string;
  buildId: string;
}

export interface BundleRun {
  exports: unknown;
  codeCache: CodeCache;
}

/** Runs a bundle's top level, from the engine's compiled code where that is at hand. */
export function runBundle({ bundlePath, cacheDir, buildId }: BundleOptions): BundleRun {
  const key = { bundleName: basename(bundlePath, extname(bundlePath)), buildId };
  const cached = readCodeCache(cacheDir, key);
  const source = readFileSync(bundlePath, 'utf8');
  const script = new Script(`(function (exports, require, module, __filename, __dirname) { ${source}\n})`, {
    filename: bundlePath,
    importModuleDynamically: constants.USE_MAIN_CONTEXT_DEFAULT_LOADER,
    ...(cached.ok ? { cachedData: cached.value } : {}),
  });

  const record = new Module(bundlePath);
  record.filename = bundlePath;
  const require = createRequire(bundlePath);
  // A shared file that needs this bundle must find the running one, and not start a second.
  require.cache[bundlePath] = record;
  try {
    const wrapper: unknown = script.runInThisContext();
    invariant(typeof wrapper === 'function', 'The CommonJS wrapper did not evaluate to a function.');
    wrapper.call(record.exports, record.exports, require, record, bundlePath, dirname(bundlePath));
  } catch (error) {
    delete require.cache[bundlePath];
    throw error;
  }
  record.loaded = true;

  const read = (): CodeCacheRead => {
    if (cached.ok) return { kind: script.cachedDataRejected ? 'rejected' : 'hit' };
    if (isMissingPathError(cached.error)) return { kind: 'absent' };
    return { kind: 'failed', errorClass: errorClassOf(cached.error) };
  };
  return {
    exports: record.exports,
    codeCache: {
      read: read(),
      persist: (folder) => writeCodeCache(folder, key, script.createCachedData()),
    },
  };
}
