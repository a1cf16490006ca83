import { promises as files, readdirSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { HOUR_MS } from '../timing/durations.ts';
import { writeTempTargetOf } from './atomicWrite.ts';

/** Long enough that no living write of a small file can still be at work. */
const ABANDONED_AFTER_MS = HOUR_MS;

/** Removes the temporary files of writes that a killed process never ended. They may hold secrets. */
export function removeLeftovers(path: string, now: number): void {
  const isOurs = (entry: string) => {
    const target = writeTempTargetOf(entry);
    return target === basename(path) || target?.startsWith(`${basename(path)}.corrupt-`);
  };
  try {
    for (const entry of readdirSync(dirname(path)).filter(isOurs)) {
      const leftover = join(dirname(path), entry);
      if (now - statSync(leftover).mtimeMs > ABANDONED_AFTER_MS) rmSync(leftover, { force: true });
    }
  } catch {
    // The next start tries again.
  }
}

/** The same for a folder that holds only such files, and many of them. */
export async function removeLeftoversIn(folder: string, now: number): Promise<void> {
  try {
    for (const entry of await files.readdir(folder, { recursive: true })) {
      if (writeTempTargetOf(entry) === undefined) continue;
      const leftover = join(folder, entry);
      if (now - (await files.stat(leftover)).mtimeMs > ABANDONED_AFTER_MS)
        await files.rm(leftover, { force: true });
    }
  } catch {
    // The next start tries again.
  }
}
