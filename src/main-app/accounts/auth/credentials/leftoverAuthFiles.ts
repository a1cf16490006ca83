import { readdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { localExecStatePaths } from '../../../../contracts/daemon/stateFiles.ts';
import { writeTempTargetOf } from '../../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../../foundation/errors/errorCause.ts';

export interface LeftoverAuthFiles {
  outcome: 'deleted' | 'not_found' | 'error';
  removed: number;
}

/**
 * A process that is killed while it writes the daemon's credentials leaves them behind in a file that nobody opens
 * again, and that a sign-out wouldn't find.
 */
export async function removeLeftoverAuthFiles(folder: string): Promise<LeftoverAuthFiles> {
  let names: string[];
  try {
    names = await readdir(folder);
  } catch (error) {
    return { outcome: isMissingPathError(error) ? 'not_found' : 'error', removed: 0 };
  }
  const { credentialPath, connectionPath } = localExecStatePaths(folder);
  const authFiles = [credentialPath, connectionPath].map((path) => basename(path));
  const leftovers = names.filter((name) => authFiles.includes(writeTempTargetOf(name) ?? ''));
  let removed = 0;
  for (const name of leftovers) {
    try {
      await rm(join(folder, name), { force: true });
      removed += 1;
    } catch (error) {
      reportDesktopEdgeFailure('mcp', 'auth-cleanup-remove', error);
    }
  }
  if (leftovers.length === 0) return { outcome: 'not_found', removed };
  return { outcome: removed === leftovers.length ? 'deleted' : 'error', removed };
}
