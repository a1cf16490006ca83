// Whatever lies in the home folder under a hidden name may run at the next sign-in, in the next terminal or editor, and
// no table knows all these names. So a confined command that may write the home folder gets another in its place, into
// which the helper mounts each entry of the real one, the hidden ones read-only (`homeMounts.ts`). What the command
// makes beside them lies in the stand-in alone. Once it has ended, the visible part moves to where it belongs, and the
// rest goes.
import { spawnSync } from 'node:child_process';
import { lstatSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { rpcArray, rpcString } from '../../foundation/validate/rpcValidator.ts';
import { log } from '../exec/log.ts';
import { type HelperPolicy, writablePathsOf } from './helperPolicy.ts';
import { moveHome, pathIn, removeIfEmpty } from './moveHome.ts';
import { findHomeFolder, liesIn, realLocationOf } from './paths.ts';

/** It lies among the home folder's own entries, since things move at once and whole only within one file system. */
const PREFIX = '.orvo-bot-home-';

/** Each mount takes longer than the one before it: 500 take half a second, and 3,000 take twenty. */
const MOST_ENTRIES = 500;

const mountedNames = rpcArray(rpcString());

export const isStandIn = (name: string): boolean => name.startsWith(PREFIX);

/** What the command finds as its home folder. */
export const contentOf = (standIn: string): string => join(standIn, 'content');

const mountedNamesPathOf = (standIn: string) => join(standIn, 'mounted.json');

/**
 * Lays a stand-in if the policy lets the command write the home folder, and brings home what it has made there.
 * `onDropped` is told the hidden names, since the command took those for written.
 */
export function layHomeStandIn(policy: HelperPolicy, onDropped?: (names: string[]) => void): Handle {
  const { home } = policy;
  const isWritable = (folder: string) =>
    writablePathsOf(policy).some((path) => liesIn(realLocationOf(path), folder));
  // On macOS, the sandbox goes by names.
  const standIn =
    home !== undefined && process.platform === 'linux' && isWritable(home) ? openStandIn(home) : undefined;
  if (home === undefined || standIn === undefined) return { dispose() {} };
  policy.homeStandIn = standIn;
  return {
    dispose: lazy(() => {
      const dropped = closeStandIn(standIn, home);
      if (dropped.length > 0) onDropped?.(dropped);
    }),
  };
}

/** Undefined where there can be none. The command finds its home folder read-only then. */
function openStandIn(home: string): string | undefined {
  const opened = attemptSync(() => {
    if (readdirSync(home).length > MOST_ENTRIES) return undefined;
    const standIn = mkdtempSync(join(home, `${PREFIX}${process.pid}-${startOf(process.pid)}-`));
    mkdirSync(contentOf(standIn));
    return standIn;
  });
  return opened.ok ? opened.value : undefined;
}

/** For the helper to tell which names stand for entries of the real home folder. */
export const noteMountedNames = (standIn: string, names: string[]): void =>
  writeFileSync(mountedNamesPathOf(standIn), JSON.stringify(names));

function readMountedNames(standIn: string): string[] {
  const read = attemptSync(() => readFileSync(mountedNamesPathOf(standIn), 'utf8'));
  // Without a list, the sandbox never stood.
  const checked = mountedNames.check(read.ok ? parseJsonOrUndefined(read.value) : [], []);
  if (!checked.ok) throw new Error('The list of mounted names is damaged');
  return checked.value;
}

/** What can't be moved stays where it is, for the next daemon to try again. Gives the names that went. */
function closeStandIn(standIn: string, home: string): string[] {
  const content = contentOf(standIn);
  const dropped: string[] = [];
  const closed = attemptSync(() => {
    const mounted = readMountedNames(standIn);
    const attempts = readdirSync(content, 'latin1').map((name) =>
      attemptSync(() => {
        const text = Buffer.from(name, 'latin1').toString();
        const isMounted = mounted.includes(text);
        if (isMounted && removeIfEmpty(pathIn(content, name))) return;
        if (!text.startsWith('.')) return moveHome(content, home, name);
        // What is dropped is removed whole. That must never be the real thing.
        if (isMounted) throw new Error('Something lies where an entry was mounted');
        if (!lstatSync(join(content, text), { throwIfNoEntry: false })?.isSymbolicLink()) dropped.push(text);
      }),
    );
    for (const attempt of attempts) if (!attempt.ok) throw attempt.error;
    removeWhole(standIn);
  });
  if (!closed.ok)
    log.warn('[shell-exec] could not bring home what a command made', { error: errorLogTag(closed.error) });
  return dropped;
}

function removeWhole(folder: string): void {
  const remove = () => rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 20 });
  if (attemptSync(remove).ok) return;
  // Some programs leave folders that not even their owner can empty.
  spawnSync('/bin/chmod', ['-R', 'u+rwX', folder]);
  remove();
}

/** Closes those whose daemon has died before it could. */
export function closeOrphanedStandIns(): void {
  const home = findHomeFolder();
  const found = attemptSync(() => (home ? readdirSync(home).filter(isStandIn) : []));
  for (const name of found.ok ? found.value : []) {
    const [pid = '', start] = name.slice(PREFIX.length).split('-');
    if (startOf(pid) !== start) closeStandIn(join(home!, name), home!);
  }
}

/** When the process started, in ticks since the computer did: another may have its number by now. */
function startOf(pid: number | string): string | undefined {
  const read = attemptSync(() => readFileSync(`/proc/${pid}/stat`, 'latin1'));
  // The program's name comes before these fields, and may hold anything.
  return read.ok ? read.value.slice(read.value.lastIndexOf(')') + 2).split(' ')[19] : undefined;
}
