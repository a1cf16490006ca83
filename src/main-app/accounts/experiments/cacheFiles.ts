import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';

/** Files whose content can be fetched again, so a damaged one costs nothing. */
export interface CacheFiles {
  /** Null when there is none. */
  readCacheFile(name: string): string | null;
  writeCacheFile(name: string, text: string): Promise<void>;
}

export const openCacheFiles = (folder: string): CacheFiles => ({
  readCacheFile(name) {
    try {
      return readFileSync(join(folder, name), 'utf8');
    } catch (error) {
      if (isMissingPathError(error)) return null;
      throw error;
    }
  },
  async writeCacheFile(name, text) {
    mkdirSync(folder, { recursive: true });
    await writeFileAtomic(join(folder, name), text, { mode: 0o600 });
  },
});
