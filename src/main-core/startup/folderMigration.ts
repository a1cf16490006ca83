import { lstatSync, mkdirSync, readdirSync, renameSync, rmdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';

/** Which folder a run uses. `legacy` is where earlier versions kept it; a later start may move it. */
export interface FolderSettlement<Reason extends string> {
  route: 'unchanged' | 'legacy' | 'canonical';
  reason: Reason;
  /** Absent for "unchanged". */
  root?: string;
}

/** Builds the possible answers of a settlement between a folder's old and new location. */
export const settlementsFor = <Reason extends string>(roots: { legacy: string; canonical: string }) => ({
  legacy: (reason: Reason): FolderSettlement<Reason> => ({ route: 'legacy', reason, root: roots.legacy }),
  canonical: (reason: Reason): FolderSettlement<Reason> => ({
    route: 'canonical',
    reason,
    root: roots.canonical,
  }),
});

/** `unsafe` is anything that must not be moved or taken over, such as a link to elsewhere. */
export type PathKind = 'absent' | 'directory' | 'unsafe';

/** Says that a folder is the app's own, even when another program made it first. */
const MARKER = '.orvo-bot-root';

export function pathKindOf(path: string): PathKind {
  const read = attemptSync(() => lstatSync(path));
  if (!read.ok) return isMissingPathError(read.error) ? 'absent' : 'unsafe';
  const isOurs = process.getuid === undefined || read.value.uid === process.getuid();
  return read.value.isDirectory() && isOurs ? 'directory' : 'unsafe';
}

export function isMarked(folder: string): boolean {
  const marker = attemptSync(() => lstatSync(join(folder, MARKER)).isFile());
  return marker.ok && marker.value && pathKindOf(folder) === 'directory';
}

/** Makes the folder when there is none. Answers whether it is marked now. */
export function markFolder(folder: string): boolean {
  const marked = attemptSync(() => {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(join(folder, MARKER), '', { mode: 0o600 });
  });
  return marked.ok;
}

/** Null when the folder can't be read. */
export function entriesOf(folder: string): string[] | null {
  const read = attemptSync(() => readdirSync(folder));
  return read.ok ? read.value : null;
}

export interface FolderMove {
  from: string;
  to: string;
  rename?: (from: string, to: string) => void;
}

/** Nothing is copied: the folder is at its new place as a whole, or still at its old one. */
export function migrateFolder({
  from,
  to,
  rename = renameSync,
}: FolderMove): 'migrated' | 'migrated-by-peer' | 'migration-failed' {
  if (!markFolder(from)) return 'migration-failed';
  const moved = attemptSync(() => {
    // Not every system lets a renamed folder replace an empty one.
    if (pathKindOf(to) === 'directory') rmdirSync(to);
    rename(from, to);
  });
  if (moved.ok) return 'migrated';
  return pathKindOf(from) === 'absent' && isMarked(to) ? 'migrated-by-peer' : 'migration-failed';
}
