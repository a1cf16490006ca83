/** Runs operations in the order given, at most `max` at a time. A failure concerns only its own caller. */
export class BoundedOperationQueue {
  readonly #max: number;
  readonly #waiting: (() => void)[] = [];
  readonly #unsettled = new Set<Promise<unknown>>();
  #running = 0;
  #isClosed = false;

  constructor({ max = 4 }: { max?: number } = {}) {
    this.#max = max;
  }

  enqueue<Result>(operation: () => Result | Promise<Result>): Promise<Result> {
    if (this.#isClosed) return Promise.reject(new Error('The operation queue is closed'));
    const result = this.#runInTurn(operation);
    const forget = () => this.#unsettled.delete(result);
    this.#unsettled.add(result);
    result.then(forget, forget);
    return result;
  }

  /** The map is in the order of completion. After the first failure the other operations still run. */
  async enqueueList<Key, Result>(
    keys: readonly Key[],
    operation: (key: Key) => Result | Promise<Result>,
  ): Promise<Map<Key, Result>> {
    const results = new Map<Key, Result>();
    await Promise.all(keys.map(async (key) => results.set(key, await this.enqueue(() => operation(key)))));
    return results;
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.allSettled(this.#unsettled);
  }

  async #runInTurn<Result>(operation: () => Result | Promise<Result>): Promise<Result> {
    if (this.#running < this.#max) this.#running++;
    else await new Promise<void>((start) => this.#waiting.push(start));
    try {
      return await operation();
    } finally {
      // The next operation takes over the place directly, so that a newcomer can't get in between.
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running--;
    }
  }
}
