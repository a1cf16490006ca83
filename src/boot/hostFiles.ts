import { readFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { dirname, join } from 'node:path';
import { constants, Script } from 'node:vm';
import type { CodeCache, CodeCacheRead } from '../contracts/boot/stages.ts';
import { isMissingPathError } from '../foundation/errors/errorCause.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';
import { invariant } from '../foundation/errors/invariant.ts';
import { codeFolderOf, pruneCode, readCode, writeCode } from './codeCache.ts';

export interface HostFilesOptions {
  folder: string;
  cacheDir: string;
  buildId: string;
}

/** The host's own files, which load each other and packages as they would under Node. */
export interface HostFiles {
  /** Gives what a file exports, or a package. Files are named from their folder, with a dot ahead. */
  load(name: string): unknown;
  codeCache: CodeCache;
}

/**
 * Runs each file from the engine's compiled code where that is at hand. Node keeps such code too, but only of what runs
 * while a file loads: whatever is called later, it compiles anew in each start.
 */
export function createHostFiles({ folder, cacheDir, buildId }: HostFilesOptions): HostFiles {
  const uncached = new Map<string, Script>();
  let read: CodeCacheRead = { kind: 'hit' };

  const compile = (path: string): Script => {
    const cached = readCode(codeFolderOf(cacheDir, buildId), path);
    const source = readFileSync(path, 'utf8');
    const script = new Script(`(function (exports, require, module, __filename, __dirname) { ${source}\n})`, {
      filename: path,
      importModuleDynamically: constants.USE_MAIN_CONTEXT_DEFAULT_LOADER,
      ...(cached.ok ? { cachedData: cached.value } : {}),
    });
    if (cached.ok && !script.cachedDataRejected) return script;
    uncached.set(path, script);
    if (cached.ok) read = { kind: 'rejected' };
    else if (!isMissingPathError(cached.error))
      read = { kind: 'failed', errorClass: errorClassOf(cached.error) };
    else if (read.kind === 'hit') read = { kind: 'absent' };
    return script;
  };

  const run = (path: string): unknown => {
    const require = createRequire(path);
    const running = require.cache[path];
    if (running) return running.exports;
    const record = new Module(path);
    record.filename = path;
    // A file that needs this one meanwhile must find the running one, and not start a second.
    require.cache[path] = record;
    const load = (name: string): unknown =>
      name.startsWith('.') ? run(join(dirname(path), name)) : require(name);
    try {
      const wrapper: unknown = compile(path).runInThisContext();
      invariant(typeof wrapper === 'function', 'The CommonJS wrapper did not evaluate to a function.');
      wrapper.call(record.exports, record.exports, load, record, path, dirname(path));
    } catch (error) {
      delete require.cache[path];
      throw error;
    }
    record.loaded = true;
    return record.exports;
  };

  const loadPackage = createRequire(join(folder, 'package.json'));
  return {
    load: (name) => (name.startsWith('.') ? run(join(folder, name)) : loadPackage(name)),
    codeCache: {
      read: () => read,
      async persist(target) {
        const code = new Map(Array.from(uncached, ([path, script]) => [path, script.createCachedData()]));
        uncached.clear();
        await writeCode(codeFolderOf(target, buildId), code);
        await pruneCode(target, buildId);
      },
    },
  };
}
