import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { attemptSync } from '../../../../../foundation/attemptSync.ts';
import { findSystemErrno, isMissingPathError } from '../../../../../foundation/errors/errorCause.ts';
import { parseJsonOrUndefined } from '../../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../../foundation/validate/records.ts';

/** Where the Mac's own updater keeps what it works on, and writes its log. */
export const shipItFolder = (bundleId: string, home = homedir()): string =>
  join(home, 'Library/Caches', `${bundleId}.ShipIt`);

export const shipItLog = (folder: string): string => join(folder, 'ShipIt_stderr.log');

/** The folder of the build that it will install next, or null when it has none. */
export async function readShipItStagedRequest(folder: string): Promise<string | null> {
  let text: string;
  try {
    text = await readFile(join(folder, 'ShipItState.plist'), 'utf8');
  } catch (error) {
    if (isMissingPathError(error)) return null;
    throw new Error(findSystemErrno(error) ?? 'the request is unreadable', { cause: error });
  }
  const request = parseJsonOrUndefined(text);
  if (request === undefined) throw new Error('the request is not JSON');
  const updateFolder = isUnknownRecord(request) ? updateFolderOf(request.updateBundleURL, folder) : null;
  if (!updateFolder) throw new Error("the request names no update folder in ShipIt's cache");
  return updateFolder;
}

/** This folder is removed when the build is withdrawn, so only one directly within the cache counts. */
function updateFolderOf(bundleUrl: unknown, folder: string): string | null {
  const path = attemptSync(() => fileURLToPath(String(bundleUrl)));
  if (!path.ok) return null;
  const updateFolder = dirname(path.value.replace(/\/+$/, ''));
  return dirname(updateFolder) === folder ? updateFolder : null;
}
