type Settlers<Value> = Pick<PromiseWithResolvers<Value>, 'resolve' | 'reject'>;
type State = { kind: 'open' } | { kind: 'closed' } | { kind: 'failed'; error: unknown };

const DONE = { done: true, value: undefined } as const;
const closedError = () => new Error('WritableIterable is closed');

/**
 * Turns pushing into pulling. A write settles when the reader has taken its value and come back for the next, so a
 * writer that awaits it is never more than one value ahead. Closing drops what the reader hasn't taken.
 */
export class WritableIterable<Value> implements AsyncIterable<Value> {
  readonly #readers: Settlers<IteratorResult<Value>>[] = [];
  readonly #queued: ({ value: Value } & Settlers<void>)[] = [];
  #handedOut: Settlers<void> | undefined;
  #state: State = { kind: 'open' };

  write(value: Value): Promise<void> {
    if (this.#state.kind === 'failed') return Promise.reject(this.#state.error);
    if (this.#state.kind === 'closed') return Promise.reject(closedError());
    return new Promise((resolve, reject) => {
      const reader = this.#readers.shift();
      if (!reader) return void this.#queued.push({ value, resolve, reject });
      reader.resolve({ done: false, value });
      if (this.#readers.length > 0) resolve();
      else this.#handedOut = { resolve, reject };
    });
  }

  close(): void {
    this.#close(closedError());
  }

  throw(error: unknown): void {
    if (this.#state.kind !== 'open') return;
    this.#state = { kind: 'failed', error };
    for (const waiting of [this.#handedOut, ...this.#queued.splice(0), ...this.#readers.splice(0)])
      waiting?.reject(error);
  }

  [Symbol.asyncIterator](): Required<AsyncIterator<Value>> {
    return {
      next: () => this.#next(),
      throw: async (error) => {
        this.throw(error);
        return DONE;
      },
      return: async () => {
        this.#close(new Error('Iterator was closed'));
        return DONE;
      },
    };
  }

  #next(): Promise<IteratorResult<Value>> {
    this.#handedOut?.resolve();
    const write = this.#queued.shift();
    this.#handedOut = write;
    if (write) return Promise.resolve({ done: false, value: write.value });
    if (this.#state.kind === 'failed') return Promise.reject(this.#state.error);
    if (this.#state.kind === 'closed') return Promise.resolve(DONE);
    return new Promise((resolve, reject) => this.#readers.push({ resolve, reject }));
  }

  #close(errorForQueued: Error): void {
    if (this.#state.kind !== 'open') return;
    this.#state = { kind: 'closed' };
    this.#handedOut?.resolve();
    for (const write of this.#queued.splice(0)) write.reject(errorForQueued);
    for (const reader of this.#readers.splice(0)) reader.resolve(DONE);
  }
}
