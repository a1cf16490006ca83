export interface AudioContextLease {
  context: AudioContext;
  release(): void;
}

/** One audio context for everything that measures or plays a little. It sleeps while nobody holds a lease. */
export class AudioContextLeases {
  readonly #create: () => AudioContext;
  readonly #leases = new Set<object>();
  #context: AudioContext | null = null;
  #transition: Promise<void> = Promise.resolve();

  constructor(create: () => AudioContext = () => new AudioContext()) {
    this.#create = create;
  }

  acquire(): AudioContextLease {
    if (!this.#context || this.#context.state === 'closed') {
      this.#context = this.#create();
      this.#context.addEventListener('statechange', this.#settle);
    }
    const lease = {};
    this.#leases.add(lease);
    this.#settle();
    return {
      context: this.#context,
      release: () => {
        if (this.#leases.delete(lease)) this.#settle();
      },
    };
  }

  /** One after the other: a resume that overtakes a suspend would leave the context asleep. */
  readonly #settle = (): void => {
    const context = this.#context;
    this.#transition = this.#transition.then(async () => {
      if (!context || context !== this.#context || context.state === 'closed') return;
      const isWanted = this.#leases.size > 0;
      if (isWanted === (context.state === 'running')) return;
      await (isWanted ? context.resume() : context.suspend()).catch(() => {});
    });
  };
}

export const pageAudio = new AudioContextLeases();
