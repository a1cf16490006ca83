import { mkdirSync, realpathSync } from 'node:fs';
import { basename, isAbsolute, join, relative, resolve, sep } from 'node:path';

export interface NoFollowPath {
  root: string;
  /** The folders between the root and the file. */
  directories: readonly string[];
  name: string;
  /** The whole path, for messages. */
  shown: string;
}

/** Takes apart the path of a file that must lie below a folder. */
export function resolveNoFollowPath(
  path: string,
  root: string,
  { createRoot = false }: { createRoot?: boolean } = {},
): NoFollowPath {
  const shown = resolve(path);
  const shownRoot = resolve(root);
  const way = relative(shownRoot, shown);
  // Between two drives there is no relative way.
  if (way === '' || way === '..' || way.startsWith(`..${sep}`) || isAbsolute(way))
    throw new RangeError(`${shown} is not below the no-follow root ${shownRoot}`);
  if (createRoot) mkdirSync(shownRoot, { recursive: true });
  return { root: shownRoot, directories: way.split(sep).slice(0, -1), name: basename(shown), shown };
}

/** Fails when a folder on the way down from the root is a link to elsewhere. */
export function requireNoLinks({ root, directories, shown }: NoFollowPath): void {
  const expected = join(realpathSync(root), ...directories);
  if (realpathSync(join(root, ...directories)) === expected) return;
  throw Object.assign(new Error(`ELOOP: a symbolic link leads to ${shown}`), { code: 'ELOOP', path: shown });
}
