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

/** Runs short, synchronous work on a file while no other process does. */
export async function withFileLock<T>(path: string, work: () => T): Promise<T> {
  const lockPath = `${path}.lock`;
  await whileHeld.runWithRetry(() => {
    const held = statSync(lockPath, { throwIfNoEntry: false });
    if (held && Date.now() - held.mtimeMs > ABANDONED_AFTER_MS) rmSync(lockPath, { force: true });
    writeFileSync(lockPath, '', { flag: 'wx', mode: 0o600 });
  });
  try {
    return work();
  } finally {
    rmSync(lockPath, { force: true });
  }
}
