import { readFileSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';

/** Names this daemon in what it leaves on disk, so that the next one can tell whether it is still at work. */
export const daemonMark = (): string => `${process.pid}-${startOf(process.pid)}`;

export function isDaemonAlive(mark: string): boolean {
  const [pid, start] = mark.split('-');
  // Another process may have the number by now.
  return isProcessAlive(Number(pid)) && String(startOf(Number(pid))) === start;
}

/** In ticks since the computer started. Only Linux tells. */
function startOf(pid: number): string | undefined {
  const read = attemptSync(() => readFileSync(`/proc/${pid}/stat`, 'latin1'));
  // The program's name comes before these fields, and may hold anything.
  return read.ok ? read.value.slice(read.value.lastIndexOf(')') + 2).split(' ')[19] : undefined;
}
