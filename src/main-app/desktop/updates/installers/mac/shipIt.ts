import { execFile } from 'node:child_process';
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { isMissingPathError } from '../../../../../foundation/errors/errorCause.ts';
import { reportDesktopEdgeFailure } from '../../../../../foundation/errors/edgeFailures.ts';
import { readShipItStagedRequest, shipItFolder, shipItLog } from './shipItRequest.ts';

/** The program that replaces the app on a Mac, as far as its files let us look and interfere. */
export interface ShipIt {
  hasStagedRequest(): Promise<boolean>;
  /** Takes away the build that it would install next. May fail. */
  withdrawStagedBuild(): Promise<void>;
  /** Removes what withdrawn builds have left. */
  sweepWithdrawnBuilds(): Promise<void>;
  /** It gives up on a build after a few attempts, and counts those of former requests. */
  clearAttempts(): Promise<void>;
  /** An app that belongs to an administrator is replaced by a job that our user can't stop. */
  jobDomain(): Promise<'system' | 'user'>;
  readLogSize(): Promise<number | undefined>;
}

const run = promisify(execFile);

export function openShipIt({
  bundleId,
  bundleFolder,
  home,
}: {
  bundleId: string;
  bundleFolder: string;
  home: string;
}): ShipIt {
  const folder = shipItFolder(bundleId, home);

  const sweepWithdrawnBuilds = async () => {
    try {
      const wanted = await readShipItStagedRequest(folder);
      for (const name of await readdir(folder))
        if (name.startsWith('update.') && join(folder, name) !== wanted)
          await rm(join(folder, name), { recursive: true, force: true });
    } catch (error) {
      if (!isMissingPathError(error)) reportDesktopEdgeFailure('update', 'staged-cleanup', error);
    }
  };

  return {
    hasStagedRequest: async () => (await readShipItStagedRequest(folder).catch(() => null)) !== null,
    async withdrawStagedBuild() {
      const staged = await readShipItStagedRequest(folder);
      // Without its request, the build is only a folder.
      await rm(join(folder, 'ShipItState.plist'), { force: true });
      if (staged) await rm(staged, { recursive: true, force: true });
    },
    sweepWithdrawnBuilds,
    async clearAttempts() {
      // Fails as well where nothing is on record.
      await run('/usr/bin/defaults', ['delete', `${bundleId}.ShipIt`]).catch(() => {});
    },
    async jobDomain() {
      const { uid } = await stat(bundleFolder);
      return uid === process.getuid?.() ? 'user' : 'system';
    },
    async readLogSize() {
      const log = await stat(shipItLog(folder)).catch(() => null);
      return log?.size;
    },
  };
}
