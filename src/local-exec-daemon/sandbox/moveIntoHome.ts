import {
  chmodSync,
  constants,
  copyFileSync,
  linkSync,
  lstatSync,
  mkdirSync,
  readlinkSync,
  renameSync,
  rmdirSync,
  unlinkSync,
} from 'node:fs';
import { parse } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';
import { isOneOf } from '../../foundation/validate/records.ts';

/** Names are bytes, and not all of them are text. As Latin-1 each byte has its character. */
export const pathIn = (folder: string, latin1Name: string): Buffer =>
  Buffer.concat([Buffer.from(`${folder}/`), Buffer.from(latin1Name, 'latin1')]);

/** Moves an entry into another folder of the same file system, under a name that is free there. */
export function moveIntoHome(folder: string, home: string, name: string): void {
  const source = pathIn(folder, name);
  const { name: stem, ext } = parse(name);
  for (let copy = 1; ; copy++) {
    const target = pathIn(home, copy === 1 ? name : `${stem} (${copy})${ext}`);
    if (isSameEntry(source, target)) return unlinkSync(source);
    if (moveTo(source, target)) return;
  }
}

/**
 * Whether both are a link that the sandbox has copied for the command, or a file whose old name an earlier attempt has
 * not removed.
 */
function isSameEntry(source: Buffer, target: Buffer): boolean {
  const [ours, theirs] = [source, target].map((path) => lstatSync(path, { throwIfNoEntry: false }));
  if (!ours || !theirs) return false;
  if (ours.isSymbolicLink() && theirs.isSymbolicLink())
    return readlinkSync(source, 'buffer').equals(readlinkSync(target, 'buffer'));
  return ours.ino === theirs.ino && ours.dev === theirs.dev;
}

/**
 * False if the name is taken. Each step then fails by itself, so that nothing that appears in between is overwritten.
 */
function moveTo(source: Buffer, target: Buffer): boolean {
  try {
    const found = lstatSync(source);
    if (!found.isDirectory()) {
      const linked = attemptSync(() => linkSync(source, target));
      // Some file systems have no hard links.
      if (!linked.ok && findSystemErrno(linked.error) !== 'EEXIST' && found.isFile())
        copyFileSync(source, target, constants.COPYFILE_EXCL);
      else if (!linked.ok) throw linked.error;
      unlinkSync(source);
      return true;
    }
    mkdirSync(target);
    // Moving a folder also writes in it, since its ".." changes.
    chmodSync(source, found.mode | 0o700);
    // Replaces an empty folder only.
    renameSync(source, target);
    chmodSync(target, found.mode);
    return true;
  } catch (error) {
    if (isOneOf(['EEXIST', 'ENOTEMPTY'], findSystemErrno(error))) return false;
    throw error;
  }
}

export function removeIfEmpty(path: Buffer): boolean {
  const found = lstatSync(path);
  if (!found.isDirectory()) {
    if (found.size > 0) return false;
    unlinkSync(path);
    return true;
  }
  return attemptSync(() => rmdirSync(path)).ok;
}
