import { isAbsolute, join } from 'node:path';

export const isUsablePath = (path: string): boolean => isAbsolute(path) && !path.includes('\0');

/**
 * Where the desktop keeps files of a kind: in the folder that a variable names, or in the usual one if that path can't
 * be used.
 */
export const userFolder = (given: string | undefined, home: string, usual: string): string =>
  given && isUsablePath(given) ? given : join(home, usual);
