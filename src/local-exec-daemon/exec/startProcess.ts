import { type ChildProcess, spawn, type SpawnOptions } from 'node:child_process';
import { lazy } from '../../foundation/lazy.ts';
import { armedSpawn } from './armedSpawn.ts';
import { killProcessGroup } from './processTree.ts';

/** A command has a session of its own, so nothing but this ends it together with the daemon. */
const runningChildren = lazy(() => {
  const children = new Set<ChildProcess>();
  process.once('exit', () => children.forEach(killProcessGroup));
  return children;
});

const wrap = armedSpawn({ kind: 'unarmed' }, (child) => {
  if (child.pid === undefined) return;
  runningChildren().add(child);
  child.once('exit', () => runningChildren().delete(child));
});

export const startProcess = (command: string, args: readonly string[], options: SpawnOptions): ChildProcess =>
  wrap<ChildProcess>(spawn, command, args, { ...options, windowsHide: true });
