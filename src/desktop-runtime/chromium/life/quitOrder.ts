import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Life } from '../../contract/life.ts';

/** What a quit does, in this order. */
export interface QuitSteps {
  /** Closes the windows without asking their pages. */
  closeWindows(): Promise<void>;
  stopServices(): void;
  /** Comes after the notice that the quit has settled, whose listeners may ask for a new start. */
  endBrowser(): Promise<void>;
  endProcess(): void;
}

export interface QuitOrder extends Pick<Life, 'quit' | 'onQuitBegan' | 'onQuitSettled'> {
  readonly hasBegun: boolean;
}

/** A request that never returns must not keep the app alive. */
const HELD_WORK_MS = 10_000;
const BROWSER_STEP_MS = 5_000;

export function createQuitOrder(steps: QuitSteps, clock: Clock = realClock): QuitOrder {
  const began = createListeners<[(work: Promise<unknown>) => void]>();
  const settled = createListeners();
  const heldWork = createDeadlinePolicy({ name: 'tamb-quit-held-work', timeoutMs: HELD_WORK_MS, clock });
  const browserStep = createDeadlinePolicy({ name: 'tamb-quit-browser', timeoutMs: BROWSER_STEP_MS, clock });
  let hasBegun = false;

  // Whatever a step runs into, the process ends.
  const regardless = (work: Promise<unknown>) => work.catch(() => {});

  const run = async () => {
    const held = new Set<Promise<unknown>>();
    began.tell((work) => void held.add(regardless(work)));
    // Work that is held in the meantime counts too.
    const finish = async () => {
      for (const work of held) await work;
    };
    await regardless(heldWork.run(finish));
    await regardless(browserStep.run(steps.closeWindows));
    steps.stopServices();
    settled.tell();
    await regardless(browserStep.run(steps.endBrowser));
    steps.endProcess();
  };

  return {
    get hasBegun() {
      return hasBegun;
    },
    quit() {
      if (hasBegun) return;
      hasBegun = true;
      void run();
    },
    onQuitBegan: began.add,
    onQuitSettled: settled.add,
  };
}
