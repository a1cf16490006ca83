import process from 'node:process';
import { attemptSync } from '../attemptSync.ts';
import { findSystemErrno } from '../errors/errorCause.ts';

/** Zero and negative numbers stand for groups of processes. */
export const isPid = (pid: number): boolean => Number.isInteger(pid) && pid > 0;

/** True as well for a process that belongs to somebody else. */
export function isProcessAlive(pid: number): boolean {
  const asked = attemptSync(() => isPid(pid) && process.kill(pid, 0));
  return asked.ok ? asked.value : findSystemErrno(asked.error) !== 'ESRCH';
}
