import { type ChildProcess, spawn, type SpawnOptions } from 'node:child_process';

/** Starts a program that is told to end when this process does, even when this one is killed. */
export const spawnAttached = (program: string, args: string[], options: SpawnOptions): ChildProcess =>
  spawn('setpriv', ['--pdeathsig', 'TERM', program, ...args], options);
