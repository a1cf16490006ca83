import {
  closeSync,
  fchmodSync,
  fsyncSync,
  openSync,
  // Loaded on first use, unlike `node:fs/promises`: the host starts its browser before it writes anything.
  promises as files,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { requireNoLinks, resolveNoFollowPath } from './noFollowPath.ts';

export interface AtomicWriteOptions {
  /** 0o600 for private files. */
  mode?: number;
}

export interface SyncAtomicWriteOptions extends AtomicWriteOptions {
  /** The target must lie below this folder, and no link may lead there. The folder is made when it is missing. */
  noFollow?: string;
}

/** Beside the target, because a rename is atomic only within one file system. */
const tempPathOf = (target: string) => `${target}.${crypto.getRandomValues(new Uint8Array(8)).toHex()}.tmp`;

/** The file for which a left-over temporary was made, or undefined when the entry isn't one. */
export const writeTempTargetOf = (entryName: string): string | undefined =>
  /^(.+)\.[0-9a-f]{16}\.tmp$/s.exec(entryName)?.[1];

/** Readers see the old file or the new one, never half of it, whenever the process ends. */
export async function writeFileAtomic(
  target: string,
  data: string | Uint8Array,
  { mode }: AtomicWriteOptions = {},
): Promise<void> {
  const temp = tempPathOf(target);
  const file = await files.open(temp, 'wx', mode);
  try {
    try {
      await file.writeFile(data);
      if (mode !== undefined) await file.chmod(mode).catch(ignoreMissingModes);
      await file.sync();
    } finally {
      await file.close();
    }
    await files.rename(temp, target);
  } catch (failure) {
    await files.rm(temp, { force: true }).catch(() => {});
    throw failure;
  }
}

export function writeFileAtomicSync(
  target: string,
  data: string | Uint8Array,
  { mode, noFollow }: SyncAtomicWriteOptions = {},
): void {
  const guarded = noFollow === undefined ? null : resolveNoFollowPath(target, noFollow, { createRoot: true });
  if (guarded) requireNoLinks(guarded);
  const temp = tempPathOf(target);
  const file = openSync(temp, 'wx', mode);
  try {
    try {
      writeFileSync(file, data);
      if (mode !== undefined) setMode(file, mode);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    // A folder may have been swapped for a link during the write.
    if (guarded) requireNoLinks(guarded);
    renameSync(temp, target);
  } catch (failure) {
    try {
      rmSync(temp, { force: true });
    } catch {
      // The first failure is the one to tell.
    }
    throw failure;
  }
}

function setMode(file: number, mode: number): void {
  try {
    fchmodSync(file, mode);
  } catch {
    ignoreMissingModes();
  }
}

/** Some file systems know no modes. Those that do were given the mode when the file was made. */
function ignoreMissingModes(): void {}
