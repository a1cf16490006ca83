import type { Clock } from '../../../foundation/clock.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ReadObserver } from '../../../foundation/resources/resource.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { Reports } from './reports.ts';

export interface ObserverDeps {
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
}

/** How reports name a read. */
export interface ReadName {
  domain: string;
  operation: string;
}

/** Calls that were ended on purpose, and calls that nobody is there to answer. */
export const UNREPORTED_FAILURES: ReadonlySet<string> = new Set([
  failureCodes.cancelled,
  failureCodes.accountChanged,
  failureCodes.unavailable,
]);

/** Reports when a read begins to fail and when it works again, not each failure in between. */
export function createReadObserver({ reports, clock }: ObserverDeps, name: ReadName): ReadObserver {
  let failing: { failure: ClientFailure; sinceMs: number } | null = null;
  const reportOf = ({ code, boundary, retry, transportKind }: ClientFailure) => ({
    kind: 'client_resource' as const,
    ...name,
    failureCode: code,
    boundary,
    ...(retry && { retryOwner: retry.owner }),
    ...(transportKind && { transportKind }),
  });
  return {
    noteFailure(failure) {
      if (failing || UNREPORTED_FAILURES.has(failure.code)) return;
      failing = { failure, sinceMs: clock.monotonicNow() };
      reports.reportClientFailure({ ...reportOf(failure), state: 'failed' });
    },
    noteSuccess() {
      if (!failing) return;
      const failedMs = Math.round(clock.monotonicNow() - failing.sinceMs);
      reports.reportClientFailure({ ...reportOf(failing.failure), state: 'recovered', failedMs });
      failing = null;
    },
  };
}
