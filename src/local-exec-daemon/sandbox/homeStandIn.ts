// Any hidden entry of the home folder may run at the next sign-in, in the next terminal or editor, and no table knows
// all their names. So a confined command that may write the home folder gets a stand-in for it, into which the helper
// mounts each entry of the real one, the hidden ones read-only (`homeMounts.ts`). What the command adds exists only in
// the stand-in. Once the command has ended, its visible additions move to the real home folder, and the rest is
// removed.
import { spawnSync } from 'node:child_process';
import { lstatSync, mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { log } from '../exec/log.ts';
import { daemonMark, isDaemonAlive } from './daemonMark.ts';
import { type HelperPolicy, writablePathsOf } from './helperArguments.ts';
import { moveIntoHome, pathIn, removeIfEmpty } from './moveIntoHome.ts';
import { findHomeFolder, isFolderPrefix, realLocationOf } from './paths.ts';
import { contentOf, isStandIn, readMountedNames, STAND_IN_PREFIX } from './standInFolder.ts';

/** Each mount takes longer than the one before it: 500 take half a second, and 3,000 take twenty. */
const MOST_ENTRIES = 500;

/**
 * Makes a stand-in if the policy lets the command write the home folder. Disposing it moves what the command has made
 * there to the real one. `onDropped` gets the names of hidden entries, since the command believes that it wrote them.
 */
export function layHomeStandIn(policy: HelperPolicy, onDropped?: (names: string[]) => void): Handle {
  const { home } = policy;
  const isWritable = (folder: string) =>
    writablePathsOf(policy).some((path) => isFolderPrefix(realLocationOf(path), folder));
  // On macOS, the sandbox works with names and needs no stand-in.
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

/** Undefined when no stand-in can be made. The command then finds its home folder read-only. */
function openStandIn(home: string): string | undefined {
  const opened = attemptSync(() => {
    if (readdirSync(home).length > MOST_ENTRIES) return undefined;
    const standIn = mkdtempSync(join(home, `${STAND_IN_PREFIX}${daemonMark()}-`));
    mkdirSync(contentOf(standIn));
    return standIn;
  });
  return opened.ok ? opened.value : undefined;
}

/** What can't be moved stays where it is, for the next daemon to try again. Returns the names that were dropped. */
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
        if (!text.startsWith('.')) return moveIntoHome(content, home, name);
        // A dropped entry is removed with all that is in it, so it must never be the real one.
        if (isMounted) throw new Error('The place where an entry was mounted is not empty');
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

/** Closes the stand-ins whose daemon died before it could. */
export function closeOrphanedStandIns(): void {
  const home = findHomeFolder();
  const found = attemptSync(() => (home ? readdirSync(home).filter(isStandIn) : []));
  for (const name of found.ok ? found.value : []) {
    if (!isDaemonAlive(name.slice(STAND_IN_PREFIX.length))) closeStandIn(join(home!, name), home!);
  }
}
