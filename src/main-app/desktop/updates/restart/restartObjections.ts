import type { Clock } from '../../../../foundation/clock.ts';
import { createListeners } from '../../../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

/** Pages answer at once, unless they hang or have nothing to lose. */
const ANSWER_MS = 1000;

export interface RestartObjections {
  /** A page holds what a restart would lose. */
  object(): void;
  /** Whether a page objects to a restart that nobody has asked for. */
  ask(): Promise<boolean>;
}

export function createRestartObjections(deps: { askPages(): void; clock: Clock }): RestartObjections {
  const objections = createListeners();
  const silence = createDelayPolicy({
    name: 'tamb-restart-objection',
    delayMs: ANSWER_MS,
    clock: deps.clock,
  });
  return {
    object: objections.tell,
    async ask() {
      const { promise, resolve } = Promise.withResolvers<boolean>();
      const stop = objections.add(() => resolve(true));
      const end = silence.arm(() => resolve(false));
      deps.askPages();
      const isObjected = await promise;
      stop();
      end.dispose();
      return isObjected;
    },
  };
}
