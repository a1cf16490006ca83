const WAIT_MS = 1_200;

/** Gives the caller the first word. Fires once, unless somebody speaks before. */
export class SilenceTimer {
  readonly #schedule: (delayMs: number, run: () => void) => () => void;
  readonly #onFire: () => void;
  #cancel: (() => void) | null = null;
  #state: 'idle' | 'waiting' | 'fired' | 'cancelled' = 'idle';

  constructor(deps: { schedule: (delayMs: number, run: () => void) => () => void; onFire: () => void }) {
    this.#schedule = deps.schedule;
    this.#onFire = deps.onFire;
  }

  get state() {
    return this.#state;
  }

  start(): void {
    if (this.#state !== 'idle') return;
    this.#state = 'waiting';
    this.#cancel = this.#schedule(WAIT_MS, () => {
      if (this.#state !== 'waiting') return;
      this.#state = 'fired';
      this.#onFire();
    });
  }

  callerSpoke(): void {
    this.dispose();
  }

  agentSpoke(): void {
    this.dispose();
  }

  dispose(): void {
    if (this.#state === 'fired') return;
    this.#cancel?.();
    this.#cancel = null;
    this.#state = 'cancelled';
  }
}
