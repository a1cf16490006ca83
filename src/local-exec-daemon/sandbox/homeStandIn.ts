// Whatever lies in the home folder under a hidden name may run at the next sign-in, in the next terminal or editor, and
// no table knows all these names. So a confined command that may write the home folder gets another in its place, into
// which the helper mounts each entry of the real one, the hidden ones read-only (`homeMounts.ts`). What the command
// makes beside them lies in the stand-in alone. Once it has ended, the visible part moves to where it belongs, and the
// rest goes.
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
import { moveHome, pathIn, removeIfEmpty } from './moveHome.ts';
import { findHomeFolder, liesIn, realLocationOf } from './paths.ts';
import { contentOf, isStandIn, readMountedNames, STAND_IN_PREFIX } from './standInFolder.ts';

/** Each mount takes longer than the one before it: 500 take half a second, and 3,000 take twenty. */
const MOST_ENTRIES = 500;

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
    const standIn = mkdtempSync(join(home, `${STAND_IN_PREFIX}${daemonMark()}-`));
    mkdirSync(contentOf(standIn));
    return standIn;
  });
  return opened.ok ? opened.value : undefined;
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

/** Closes those whose daemon has died before it could. */
export function closeOrphanedStandIns(): void {
  const home = findHomeFolder();
  const found = attemptSync(() => (home ? readdirSync(home).filter(isStandIn) : []));
  for (const name of found.ok ? found.value : []) {
    if (!isDaemonAlive(name.slice(STAND_IN_PREFIX.length))) closeStandIn(join(home!, name), home!);
  }
}
