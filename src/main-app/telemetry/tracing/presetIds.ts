import { type IdGenerator, RandomIdGenerator } from '@opentelemetry/sdk-trace-base';

/** Generates random ids, unless one was preset. */
export class PresetIdGenerator implements IdGenerator {
  readonly #random = new RandomIdGenerator();
  #traceId: string | null = null;
  #spanId: string | null = null;

  generateTraceId = (): string => {
    const preset = this.#traceId;
    this.#traceId = null;
    return preset ?? this.#random.generateTraceId();
  };

  generateSpanId = (): string => {
    const preset = this.#spanId;
    this.#spanId = null;
    return preset ?? this.#random.generateSpanId();
  };

  /** The first span that the operation starts has this id. */
  withPresetSpanId<T>(id: string, operation: () => T): T {
    this.#spanId = id;
    try {
      return operation();
    } finally {
      this.#spanId = null;
    }
  }

  withPresetTraceId<T>(id: string, operation: () => T): T {
    this.#traceId = id;
    try {
      return operation();
    } finally {
      this.#traceId = null;
    }
  }
}
