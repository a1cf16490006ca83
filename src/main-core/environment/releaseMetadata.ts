import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isTambUpdateTrack, type UpdateTrack } from '../../contracts/host/updateStatus.ts';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

export interface AppReleaseMetadata {
  version: string;
  /** The track that this build was made for. */
  buildDefaultTrack: UpdateTrack | null;
  builtAt?: string;
}

/** What the build has written about itself into the `package.json` above the app's resources. */
export function readAppReleaseMetadata({
  appVersion,
  resourcesFolder,
}: Pick<Facts, 'appVersion' | 'resourcesFolder'>): AppReleaseMetadata {
  const path = join(resourcesFolder, '..', 'package.json');
  const read = attemptSync(() => JSON.parse(readFileSync(path, 'utf8')) as unknown);
  const { version, updateTrack, builtAt } = read.ok && isUnknownRecord(read.value) ? read.value : {};
  const builtAtMs = typeof builtAt === 'string' ? Date.parse(builtAt) : Number.NaN;
  return {
    version: typeof version === 'string' ? version : appVersion,
    buildDefaultTrack: isTambUpdateTrack(updateTrack) ? updateTrack : null,
    ...(!Number.isNaN(builtAtMs) && { builtAt: new Date(builtAtMs).toISOString() }),
  };
}
