import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { findSystemErrno, isMissingPathError } from '../errors/errorCause.ts';
import { errorLogTag } from '../errors/errorText.ts';
import { type SyncAtomicWriteOptions, writeFileAtomicSync } from './atomicWrite.ts';
import type { DurableFile } from './durableFile.ts';

/** How many older copies are kept beside the latest one. */
const OLDER_COPIES_KEPT = 3;

/** The copies kept of a damaged file, newest first. */
export function listDamagedCopies(path: string): string[] {
  const prefix = `${basename(path)}.corrupt-`;
  const madeAt = (entry: string) => Number(entry.slice(prefix.length));
  return entriesOf(dirname(path))
    .filter((entry) => entry.startsWith(prefix) && /^\d+$/.test(entry.slice(prefix.length)))
    .sort((a, b) => madeAt(b) - madeAt(a))
    .map((entry) => join(dirname(path), entry));
}

/** Keeps the bytes beside the file. Null when the system doesn't let them be kept. */
export function keepDamagedCopy(
  path: string,
  bytes: Uint8Array,
  { madeAt, ...options }: SyncAtomicWriteOptions & { madeAt: number },
): string | null {
  try {
    const copies = listDamagedCopies(path);
    const same = copies.find((copy) => holds(copy, bytes));
    if (same) return same;
    const copyOf = (number: number) => join(dirname(path), `${basename(path)}.corrupt-${number}`);
    let number = madeAt;
    while (copies.includes(copyOf(number))) number += 1;
    writeFileAtomicSync(copyOf(number), bytes, options);
    return copyOf(number);
  } catch (failure) {
    if (findSystemErrno(failure) === undefined) throw failure;
    return null;
  }
}

export interface DamagedCopiesReport {
  log: (line: string) => void;
  report?: (causeTag: string) => void;
}

/** The same file; each new damage makes room by dropping the oldest copies. */
export function withBoundedDurableFileCopies<T>(
  path: string,
  file: DurableFile<T>,
  { log, report }: DamagedCopiesReport,
): DurableFile<T> {
  return {
    ...file,
    read() {
      const result = file.read();
      if (result.kind !== 'damaged' || result.damage.copyPath === null) return result;
      for (const causeTag of pruneCopies(path, result.damage.copyPath)) {
        log(`durable file copy prune failed path=${basename(path)} cause=${causeTag}`);
        report?.(causeTag);
      }
      return result;
    },
  };
}

function pruneCopies(path: string, keptCopy: string): Set<string> {
  const failures = new Set<string>();
  const attempt = (run: () => void) => {
    try {
      run();
    } catch (failure) {
      failures.add(errorLogTag(failure));
    }
  };
  attempt(() => {
    const older = listDamagedCopies(path).filter((copy) => copy !== keptCopy);
    for (const copy of older.slice(OLDER_COPIES_KEPT)) attempt(() => rmSync(copy, { force: true }));
  });
  return failures;
}

function entriesOf(directory: string): string[] {
  try {
    return readdirSync(directory);
  } catch (failure) {
    if (isMissingPathError(failure)) return [];
    throw failure;
  }
}

function holds(copy: string, bytes: Uint8Array): boolean {
  try {
    return readFileSync(copy).equals(bytes);
  } catch {
    return false;
  }
}
