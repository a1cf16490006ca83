import { readlink, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';

const MAX_LINK_HOPS = 40;

export class ConfinementError extends Error {
  override readonly name = 'ConfinementError';
}

export const leadsOutside = (path: string): ConfinementError =>
  new ConfinementError(
    `Path resolves through a symlink to outside the allowed local-exec root and was refused: ${path}`,
  );

/** Compares the names alone. A folder counts as inside itself. */
export function isInside(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** Where commands leave their output. */
export const terminalsFolderOf = (root: string): string => resolve(root, 'terminals');

export const isTerminalFile = (terminalsFolder: string, path: string): boolean =>
  dirname(resolve(dirname(terminalsFolder), path)) === terminalsFolder;

/** Where the path leads, or would lead once its missing end is made. Dangling links are followed too. */
export async function realLocationOf(path: string, hops = 0): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (!isMissingPathError(error) || dirname(path) === path || hops > MAX_LINK_HOPS) throw error;
  }
  const parent = await realLocationOf(dirname(path), hops);
  const location = join(parent, basename(path));
  const target = await readlink(location).catch(() => undefined);
  return target === undefined ? location : realLocationOf(resolve(parent, target), hops + 1);
}

/** The path, resolved against the root. It may be swapped a moment later: `openConfined.ts` opens it safely. */
export async function confineToLocalExecRoot(root: string, path: string): Promise<string> {
  const resolved = resolve(root, path);
  if (!isInside(root, resolved))
    throw new ConfinementError(`Path is outside the allowed local-exec root and was refused: ${path}`);
  const realRoot = await realpath(root).catch(() => undefined);
  if (realRoot !== undefined && !isInside(realRoot, await realLocationOf(resolved))) throw leadsOutside(path);
  return resolved;
}
