import type { Life } from '../desktop-runtime/contract/life.ts';
import type { Clock } from '../foundation/clock.ts';
import { createDelayPolicy } from '../foundation/timing/delay.ts';

/** Knows the pages' calls that are running, so that a quit doesn't cut them off half-way. */
export interface MainTasks {
  run<T>(task: () => T | Promise<T>): Promise<T>;
}

/** How long quitting waits for running calls. Some of them wait for the user, who has left. */
const LONGEST_WAIT_MS = 3_000;

export function createMainTasks(life: Pick<Life, 'onQuitBegan'>, clock: Clock): MainTasks {
  const running = new Set<Promise<unknown>>();

  const settle = () =>
    new Promise<void>((resolve) => {
      const limit = createDelayPolicy({ name: 'tamb-main-tasks', delayMs: LONGEST_WAIT_MS, clock }).arm(
        resolve,
      );
      void Promise.allSettled(running).then(() => {
        limit.dispose();
        resolve();
      });
    });
  life.onQuitBegan((hold) => hold(settle()));

  return {
    run(task) {
      const run = Promise.try(task);
      const forget = () => void running.delete(run);
      running.add(run);
      run.then(forget, forget);
      return run;
    },
  };
}
