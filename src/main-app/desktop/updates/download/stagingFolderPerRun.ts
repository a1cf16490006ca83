import { rmSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';

export type CleanupLeg =
  'staged-cleanup' | 'download-cleanup' | 'installer-cleanup' | 'staging-cleanup' | 'kept-zip';

/** A file that stays behind costs room, and stops nothing. */
export async function removeUpdateFile(path: string, leg: CleanupLeg): Promise<void> {
  await rm(path, { force: true }).catch((error: unknown) => reportDesktopEdgeFailure('update', leg, error));
}

export interface StagingFolder {
  /** Creates the folder, under a name that nobody can guess and lay a trap at. */
  open(): Promise<string>;
  remove(): void;
  /** Removes what killed runs have left. */
  sweep(nowMs: number): Promise<void>;
}

export function createStagingFolder(prefix: string): StagingFolder {
  let path: string | null = null;
  return {
    async open() {
      if (path === null) {
        await mkdir(dirname(prefix), { recursive: true });
        path = await mkdtemp(prefix);
      } else await mkdir(path, { recursive: true, mode: 0o700 });
      return path;
    },
    remove() {
      const folder = path;
      path = null;
      if (folder === null) return;
      const removed = attemptSync(() => rmSync(folder, { recursive: true, force: true }));
      if (!removed.ok) reportDesktopEdgeFailure('update', 'staging-cleanup', removed.error);
    },
    async sweep(nowMs) {
      try {
        for (const name of await readdir(dirname(prefix))) {
          const folder = join(dirname(prefix), name);
          if (!name.startsWith(basename(prefix)) || folder === path) continue;
          // A younger folder may be that of another run of the same AppImage, under other settings.
          if (nowMs - (await stat(folder)).mtimeMs > DAY_MS)
            await rm(folder, { recursive: true, force: true });
        }
      } catch (error) {
        if (!isMissingPathError(error)) reportDesktopEdgeFailure('update', 'staging-cleanup', error);
      }
    },
  };
}
