import { rmSync, statSync, writeFileSync } from 'node:fs';
import { findSystemErrno } from '../errors/errorCause.ts';
import { createRetryPolicy } from '../timing/retry.ts';

/** The work under a lock is a read and a write, so a lock this old was left by a process that died. */
const ABANDONED_AFTER_MS = 10_000;

const whileHeld = createRetryPolicy({
  name: 'file-lock',
  initialDelayMs: 5,
  maxDelayMs: 250,
  maxAttempts: 60,
  keepEventLoopAliveDuringWaits: true,
  shouldRetry: (failure) => findSystemErrno(failure) === 'EEXIST',
});

const makeLock = (path: string) => writeFileSync(path, '', { flag: 'wx', mode: 0o600 });

const isAbandoned = (path: string): boolean => {
  const held = statSync(path, { throwIfNoEntry: false });
  return held !== undefined && Date.now() - held.mtimeMs > ABANDONED_AFTER_MS;
};

/** One process at a time, or the second would remove the lock that the first has taken by then. */
function removeAbandoned(lockPath: string): void {
  if (!isAbandoned(lockPath)) return;
  const removalPath = `${lockPath}-removal`;
  if (isAbandoned(removalPath)) rmSync(removalPath, { force: true });
  makeLock(removalPath);
  try {
    if (isAbandoned(lockPath)) rmSync(lockPath, { force: true });
  } finally {
    rmSync(removalPath, { force: true });
  }
}

/** Runs short, synchronous work on a file while no other process does. */
export async function withFileLock<T>(path: string, work: () => T): Promise<T> {
  const lockPath = `${path}.lock`;
  await whileHeld.runWithRetry(() => {
    removeAbandoned(lockPath);
    makeLock(lockPath);
  });
  try {
    return work();
  } finally {
    rmSync(lockPath, { force: true });
  }
}
