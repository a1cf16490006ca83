import { readFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { dirname } from 'node:path';
import { constants, Script } from 'node:vm';
import type { Attempt } from '../foundation/attemptSync.ts';
import { invariant } from '../foundation/errors/invariant.ts';

export interface HostFileRun {
  exports: unknown;
  /** Holds the compiled form of all that has run so far. */
  script: Script;
}

/** Runs a file as Node would, but from the engine's compiled code where that is at hand. */
export function runHostFile(
  path: string,
  cached: Attempt<Buffer>,
  require: (name: string) => unknown,
): HostFileRun {
  const source = readFileSync(path, 'utf8');
  const script = new Script(`(function (exports, require, module, __filename, __dirname) { ${source}\n})`, {
    filename: path,
    importModuleDynamically: constants.USE_MAIN_CONTEXT_DEFAULT_LOADER,
    ...(cached.ok ? { cachedData: cached.value } : {}),
  });

  const record = new Module(path);
  record.filename = path;
  const running = createRequire(path).cache;
  // A file that needs this one meanwhile must find the running one, and not start a second.
  running[path] = record;
  try {
    const wrapper: unknown = script.runInThisContext();
    invariant(typeof wrapper === 'function', 'The CommonJS wrapper did not evaluate to a function.');
    wrapper.call(record.exports, record.exports, require, record, path, dirname(path));
  } catch (error) {
    delete running[path];
    throw error;
  }
  record.loaded = true;
  return { exports: record.exports, script };
}
