import { readdir, realpath, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { isInside } from './confine.ts';
import { globToRegExp } from './globToRegExp.ts';

export interface WalkOptions {
  root: string;
  searchPaths?: readonly string[];
  includeGlobs?: readonly string[];
  excludeGlobs?: readonly string[];
  followSymlinks?: boolean;
}

/** For computers without the native walker. It knows no ignore files, and follows no link out of the root. */
export async function* plainWalk(options: WalkOptions, signal: AbortSignal): AsyncGenerator<string> {
  const { root, searchPaths = [], includeGlobs = [], excludeGlobs = [], followSymlinks = false } = options;
  const included = includeGlobs.map(globToRegExp);
  const excluded = excludeGlobs.map(globToRegExp);
  const realRoot = await realpath(root);

  async function* visit(path: string, above: readonly string[]): AsyncGenerator<string> {
    const location = await realpath(resolve(root, path)).catch(() => undefined);
    if (location === undefined || !isInside(realRoot, location) || above.includes(location)) return;
    if ((await stat(location)).isFile()) return yield* fileIfIncluded(path);
    for (const entry of await readdir(location, { withFileTypes: true }).catch(() => [])) {
      const child = join(path, entry.name);
      if (signal.aborted) return;
      if (excluded.some((glob) => glob.test(child))) continue;
      if (entry.isFile()) yield* fileIfIncluded(child);
      else if (entry.isDirectory() || followSymlinks) yield* visit(child, [...above, location]);
    }
  }
  const fileIfIncluded = (path: string) =>
    included.length === 0 || included.some((glob) => glob.test(path)) ? [path] : [];

  for (const path of searchPaths.length > 0 ? searchPaths : ['']) yield* visit(path, []);
}
