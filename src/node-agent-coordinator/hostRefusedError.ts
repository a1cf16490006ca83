import type { SourceFailure } from '../contracts/coordinator/sourceFailure.ts';

/** The host answered a request of the coordinator with a failure. */
export class HostRefusedError extends Error {
  override name = 'HostRefusedError';
  readonly failure: SourceFailure;

  constructor(method: string, failure: SourceFailure) {
    super(`${method}: ${failure.message}`);
    this.failure = failure;
  }
}
