import type { Stop } from '../../../../foundation/ports/listeners.ts';
import type { HeightObserver, ResizeEntry, ScrollerEnvironment } from '../environment.ts';

/**
 * One observer for the scroll element and all rows. Observing an element from within a resize callback makes the
 * browser raise a window error, so such elements wait for the next frame.
 */
export class RowMeasurementObserver {
  readonly #env: ScrollerEnvironment;
  readonly #defersInTurn: () => boolean;
  readonly #waiting = new Set<Element>();
  #observer: HeightObserver | undefined;
  #cancelFrame: Stop | undefined;
  #isInTurn = false;

  constructor(env: ScrollerEnvironment, defersInTurn: () => boolean) {
    this.#env = env;
    this.#defersInTurn = defersInTurn;
  }

  ensure(onResize: (entries: readonly ResizeEntry[]) => void): void {
    this.#observer ??= this.#env.createResizeObserver((entries) => this.turn(() => onResize(entries)));
  }

  turn(run: () => void): void {
    const before = this.#isInTurn;
    this.#isInTurn = this.#defersInTurn();
    try {
      run();
    } finally {
      this.#isInTurn = before;
    }
  }

  /** Does nothing between `disconnect` and `ensure`. */
  observe(element: Element): void {
    if (!this.#observer) return;
    if (!this.#isInTurn) return this.#observer.observe(element);
    this.#waiting.add(element);
    this.#cancelFrame ??= this.#env.requestFrame(() => {
      this.#cancelFrame = undefined;
      for (const waiting of this.#waiting) this.#observer?.observe(waiting);
      this.#waiting.clear();
    });
  }

  unobserve(element: Element): void {
    this.#waiting.delete(element);
    this.#observer?.unobserve(element);
  }

  disconnect(): void {
    this.#cancelFrame?.();
    this.#cancelFrame = undefined;
    this.#waiting.clear();
    this.#observer?.disconnect();
    this.#observer = undefined;
  }
}
