import { join } from 'node:path';

export const root = join(import.meta.dirname, '../..');
/** Everything that a build makes lies here, and nothing else does. */
export const buildFolder = join(root, 'build');

/** A slow computer is no fault of the build. */
export const bundlerChecks = { bundlerTimings: false };

export interface BuildOptions {
  isPackaged: boolean;
  /** Used instead of the folder that the app is started from. */
  outDir?: string;
}
