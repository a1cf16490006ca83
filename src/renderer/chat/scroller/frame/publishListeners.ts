import { createListeners } from '../../../../foundation/ports/listeners.ts';
import { createDeadlineSlot, type DeadlineSlot } from '../deadlineSlot.ts';
import type { ScrollerEnvironment } from '../environment.ts';
import { showSameModels } from '../layout/renderWindow.ts';
import type { Snapshot } from '../layout/types.ts';

/** `later` is for frames outside the host's rendering: new content renders within the call, the rest a task later. */
export type PublishMode = 'now' | 'later';

export class PublishListeners {
  readonly listeners = createListeners();
  readonly everyPublish = createListeners();
  readonly #env: ScrollerEnvironment;
  readonly #putOff: DeadlineSlot;

  constructor(env: ScrollerEnvironment) {
    this.#env = env;
    this.#putOff = createDeadlineSlot(env);
  }

  /** `scroll` runs once the spacer has its new height, or the browser would clamp it, and before the host renders. */
  publish(mode: PublishMode, previous: Snapshot, next: Snapshot, scroll: () => void): void {
    const run = (then: () => void) => {
      this.everyPublish.tell();
      scroll();
      then();
    };
    if (mode === 'now') return run(this.notify);
    // The engine has placed the rows itself, so only new content is in a hurry.
    const then = showSameModels(previous.window, next.window) ? this.#notifyLater : this.notify;
    this.#env.publishObserverUpdate(() => run(then));
  }

  readonly notify = (): void => {
    this.#putOff.cancel();
    this.listeners.tell();
  };

  readonly #notifyLater = (): void => {
    if (!this.#putOff.isArmed) this.#putOff.arm(0, this.notify);
  };

  cancel(): void {
    this.#putOff.cancel();
  }
}
