import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { lazy } from '../../foundation/lazy.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';

/** Names this daemon in what it leaves on disk, so that the next one can tell whether it is still at work. */
export const daemonMark = (): string => `${process.pid}-${startOf(process.pid)}-${thisComputer()}`;

/**
 * Computers can share a home folder. Whether a daemon on another one is still at work can't be told, so it counts as
 * alive.
 */
export function isDaemonAlive(mark: string): boolean {
  const [pid, start, computer] = mark.split('-');
  // Earlier versions didn't name the computer.
  const isNamed = /^[\da-f]{8}$/.test(computer ?? '');
  if (isNamed && computer !== thisComputer()) return true;
  // Another process may have the number by now.
  return isProcessAlive(Number(pid)) && String(startOf(Number(pid))) === start;
}

/** Most containers have an id of their own, too. */
const thisComputer = lazy(() => {
  const id = attemptSync(() => readFileSync('/etc/machine-id', 'utf8').trim());
  return createHash('sha256')
    .update(id.ok ? id.value : '')
    .digest('hex')
    .slice(0, 8);
});

/** In ticks since the computer started. Only Linux tells. */
function startOf(pid: number): string | undefined {
  const read = attemptSync(() => readFileSync(`/proc/${pid}/stat`, 'latin1'));
  // The program's name comes before these fields, and may hold anything.
  return read.ok ? read.value.slice(read.value.lastIndexOf(')') + 2).split(' ')[19] : undefined;
}
