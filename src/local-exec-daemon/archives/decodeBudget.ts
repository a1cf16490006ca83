const STEPS_PER_BYTE = 32;
const BYTES_PER_STEP = 16;
const MAX_DEPTH = 128;

/** A few bytes can describe endless work. An archive and all archives inside it share one budget. */
export class DecodeBudget {
  #steps: number;
  #depth = 0;

  constructor(byteCount: number) {
    this.#steps = 1024 + byteCount * STEPS_PER_BYTE;
  }

  spend(steps = 1): void {
    this.#steps -= steps;
    if (this.#steps < 0) throw new Error('Archive describes more values than its size allows');
  }

  /** One text or piece of data may be referred to many times, and is made anew each time. */
  spendOnBytes(count: number): void {
    this.spend(Math.floor(count / BYTES_PER_STEP));
  }

  nested<T>(decode: () => T): T {
    this.spend();
    if (this.#depth >= MAX_DEPTH) throw new Error('Archive is nested too deeply');
    this.#depth++;
    try {
      return decode();
    } finally {
      this.#depth--;
    }
  }
}
