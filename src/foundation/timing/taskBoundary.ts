import { type Clock, type Handle, realClock } from '../clock.ts';
import { requirePolicyName } from './parameters.ts';

export interface TaskBoundaryParameters {
  name: string;
  /** `microtask` comes before any timer, the default lets other tasks go first. */
  boundary?: 'microtask' | 'task';
  clock?: Clock;
}

export interface TaskBoundaryPolicy {
  readonly name: string;
  /** Runs the callback once, at the next boundary, unless the handle is disposed first. */
  arm(callback: () => void): Handle;
  settled(): Promise<void>;
}

export function createTaskBoundaryPolicy({
  name,
  boundary = 'task',
  clock = realClock,
}: TaskBoundaryParameters): TaskBoundaryPolicy {
  requirePolicyName(name);
  const arm: TaskBoundaryPolicy['arm'] =
    boundary === 'microtask' ? atMicrotask : (callback) => clock.schedule(0, callback);
  return { name, arm, settled: () => new Promise((resolve) => arm(resolve)) };
}

function atMicrotask(callback: () => void): Handle {
  let isDisposed = false;
  queueMicrotask(() => {
    if (!isDisposed) callback();
  });
  return {
    dispose() {
      isDisposed = true;
    },
  };
}
