import type { Clock } from '../../../foundation/clock.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { type BackoffReader, createBackoffReader } from '../reads/backoffReader.ts';
import { failureCodes } from '../transport/failureCodes.ts';

export interface RetriedRead {
  failure(): ClientFailure | null;
  isInFlight(): boolean;
  retry(): void;
}

/** Repeats a failed read with backoff, unless the other side has no such read. */
export const createReadRetry = (name: string, clock: Clock, read: RetriedRead): BackoffReader =>
  createBackoffReader({
    name,
    clock,
    facts() {
      const failure = read.failure();
      return {
        isStale: failure !== null && failure.code !== failureCodes.unavailable,
        isInFlight: read.isInFlight(),
      };
    },
    // Offline a read fails at once and costs nothing, and nobody tells this reader when the network is back.
    isOnline: () => true,
    retry: read.retry,
  });
