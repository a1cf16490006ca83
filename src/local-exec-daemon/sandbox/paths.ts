import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, join, relative, sep } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

/**
 * Whether the path lies in the folder, or is it. Both must be absolute and normalised: unlike `isInside` for files, this
 * compares letters only, since a plan for the sandbox asks it millions of times.
 */
export const isFolderPrefix = (folder: string, path: string): boolean =>
  path === folder || path.startsWith(folder.endsWith(sep) ? folder : folder + sep);

export function realPathOf(path: string): string | undefined {
  const real = attemptSync(() => realpathSync.native(path));
  return real.ok ? real.value : undefined;
}

/** Where the path lies, or would lie if it were made. */
export const realLocationOf = (path: string): string =>
  realPathOf(path) ?? (dirname(path) === path ? path : join(realLocationOf(dirname(path)), basename(path)));

/** Undefined when there is no home folder, or when it is "/". */
export function findHomeFolder(): string | undefined {
  const found = attemptSync(() => realLocationOf(homedir()));
  return found.ok && found.value !== '/' ? found.value : undefined;
}

/** Whether the path passes a link inside the root, which an earlier confined command could have left there. */
export function passesLink(root: string, path: string): boolean {
  const realRoot = realLocationOf(root);
  const named = [root, realRoot].find((folder) => isFolderPrefix(folder, path));
  return named !== undefined && relative(realRoot, realLocationOf(path)) !== relative(named, path);
}

/** All paths above this one from the top down, then the path itself. */
export const pathsDownTo = (path: string): string[] =>
  dirname(path) === path ? [path] : [...pathsDownTo(dirname(path)), path];

/** Leaves out paths that lie inside another one. */
export const outermostOf = (paths: readonly string[]): string[] =>
  paths.filter((path) => !paths.some((other) => other !== path && isFolderPrefix(other, path)));

export const unique = <Item>(items: Iterable<Item>): Item[] => [...new Set(items)];
