import { constants, openSync } from 'node:fs';

/** The address of a socket holds about a hundred bytes, which a folder's path can exceed. */
export const shortPathOf = (folder: string): string =>
  `/proc/self/fd/${openSync(folder, constants.O_RDONLY | constants.O_DIRECTORY)}`;
