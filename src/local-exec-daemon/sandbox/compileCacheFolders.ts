import { lstatSync, mkdirSync, readFileSync, rmSync, type Stats } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord, textEntriesOf } from '../../foundation/validate/records.ts';
import { sandboxStore } from './buildCaches.ts';
import { unique } from './paths.ts';

const RECORD_NAME = 'node-compile-cache-cleanup.json';
const CACHE_NAME = 'node-compile-cache';

interface CleanupRecord {
  cleaned: string[];
  /** Why each folder was kept, by its path. */
  kept: Record<string, string>;
  failed: Record<string, string>;
}

interface Preparation {
  log(line: string): void;
  dirs?: string[];
  createOnly?: string[];
  policyDir?: string;
  uid?: number | undefined;
}

/**
 * Node runs what it finds in its compile cache, also outside the sandbox. The folders are emptied once, and must
 * exist so that they can be mounted read-only. Answers with those that were made ready.
 */
export function prepareNodeCompileCacheFolders({
  log,
  dirs = [join(homedir(), '.cache', CACHE_NAME), join(tmpdir(), CACHE_NAME)],
  createOnly = process.env.NODE_COMPILE_CACHE ? [process.env.NODE_COMPILE_CACHE] : [],
  policyDir = sandboxStore(),
  uid = process.getuid?.(),
}: Preparation): string[] {
  const tell = (news: string) => log(`node compile cache: ${news}`);
  const recordPath = join(policyDir, RECORD_NAME);
  const record = readRecord(recordPath, (problem) => tell(`starting a new cleanup record (${problem})`));
  const before = JSON.stringify(record);

  const ready = unique([...dirs, ...createOnly]).filter((folder) => {
    try {
      const found = lstatSync(folder, { throwIfNoEntry: false });
      const reason = found && reasonToKeep(found, uid);
      if (reason) {
        if (record.kept[folder] !== reason) tell(`kept ${folder} (${reason})`);
        record.kept[folder] = reason;
        return false;
      }
      const isDue = dirs.includes(folder) && !record.cleaned.includes(folder);
      if (found && isDue) {
        rmSync(folder, { recursive: true });
        tell(`removed ${folder}`);
      }
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      if (isDue) record.cleaned.push(folder);
      delete record.kept[folder];
      delete record.failed[folder];
      return true;
    } catch (error) {
      const reason = findSystemErrno(error) ?? errorMessage(error);
      if (record.failed[folder] !== reason) tell(`could not prepare ${folder} (${reason})`);
      record.failed[folder] = reason;
      return false;
    }
  });

  const after = JSON.stringify(record);
  // Without its record a cache is emptied once more, which is no reason to stop a command.
  if (after !== before)
    attemptSync(() => writeFileAtomicSync(recordPath, after, { mode: 0o600, noFollow: policyDir }));
  return ready;
}

function reasonToKeep(found: Stats, uid: number | undefined): string | undefined {
  if (!found.isDirectory()) return found.isSymbolicLink() ? 'a link' : 'not a folder';
  return uid !== undefined && found.uid !== uid ? 'owned by another user' : undefined;
}

function readRecord(path: string, onProblem: (problem: string) => void): CleanupRecord {
  const empty = (problem?: string) => {
    if (problem) onProblem(problem);
    return { cleaned: [], kept: {}, failed: {} };
  };
  const text = attemptSync(() => readFileSync(path, 'utf8'));
  if (!text.ok) {
    const code = findSystemErrno(text.error) ?? 'unreadable';
    return empty(code === 'ENOENT' ? undefined : code);
  }
  const stored = parseJsonOrUndefined(text.value);
  if (stored === undefined) return empty('not JSON');
  if (!isUnknownRecord(stored)) return empty('not a record');
  return {
    cleaned: Array.isArray(stored.cleaned)
      ? stored.cleaned.filter((folder) => typeof folder === 'string')
      : [],
    kept: textEntriesOf(stored.kept),
    failed: textEntriesOf(stored.failed),
  };
}
