import { readdir, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { writeTempTargetOf } from '../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { cacheRootOf, isCacheFileName } from './cacheFile.ts';

const MOST_AGE_MS = 30 * DAY_MS;

/** Visits the folders of all accounts, also of those that never sign in again. Never throws. */
export async function pruneLinkPreviewCache(cacheDir: string, nowMs: number): Promise<{ errors: unknown[] }> {
  const errors: unknown[] = [];
  const note = (error: unknown) => {
    if (!isMissingPathError(error)) errors.push(error);
  };
  const root = cacheRootOf(cacheDir);
  for (const inside of (await readdir(root, { recursive: true }).catch(note)) ?? []) {
    const name = basename(inside);
    if (!isCacheFileName(writeTempTargetOf(name) ?? name)) continue;
    const path = join(root, inside);
    try {
      if (nowMs - (await stat(path)).mtimeMs > MOST_AGE_MS) await rm(path, { force: true });
    } catch (error) {
      note(error);
    }
  }
  return { errors };
}
