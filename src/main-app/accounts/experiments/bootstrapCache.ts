import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { LogProblem } from './bootstrapFetch.ts';
import type { CacheFiles } from './cacheFiles.ts';

/** The last answer of the backend, for the start of the next run. */
export interface CachedBootstrap {
  config: string;
  userId: string | null;
  /** Whose it is; null where nobody was signed in. */
  accountScope: string | null;
  fetchedAtMs?: number;
}

const FILE_NAME = 'experiments.json';

export function readBootstrapCache(files: CacheFiles, log: LogProblem): CachedBootstrap | null {
  try {
    const stored: unknown = JSON.parse(files.readCacheFile(FILE_NAME) ?? 'null');
    if (!isUnknownRecord(stored) || typeof stored.config !== 'string') return null;
    const { config, userId, accountScope, fetchedAtMs } = stored;
    const isTime = typeof fetchedAtMs === 'number' && Number.isFinite(fetchedAtMs) && fetchedAtMs >= 0;
    return {
      config,
      userId: typeof userId === 'string' ? userId : null,
      accountScope: typeof accountScope === 'string' ? accountScope : null,
      ...(isTime && { fetchedAtMs }),
    };
  } catch (error) {
    log('bootstrap_cache_read_failed', error);
    return null;
  }
}

export const writeBootstrapCache = (files: CacheFiles, bootstrap: CachedBootstrap): Promise<void> =>
  files.writeCacheFile(FILE_NAME, JSON.stringify(bootstrap));
