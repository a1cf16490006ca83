import { PAGE_METHODS } from '../../../contracts/coordinator/methodTable.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { ClientSession } from '../clientModule.ts';
import type { CoordinatorSource, SourceMethods } from '../transport/source.ts';
import { UNREPORTED_FAILURES } from './readObserver.ts';
import type { Reports } from './reports.ts';

export interface ClientCallFailureTracker {
  noteFailure(operation: string, failure: ClientFailure): void;
  noteSuccess(operation: string): void;
  /** Another account, or none: whatever failed, failed for the last one. */
  reset(): void;
}

/** The other side has looked, and found nothing. */
const isAnswer = ({ code, retry, transportKind }: ClientFailure) =>
  code.endsWith('/not-found') && retry === null && transportKind === undefined;

/** Follows the calls of one kind by their names: reports each new reason to fail, and the end of the whole outage. */
export function createClientCallFailureTracker({
  reports,
  clock,
}: {
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
}): ClientCallFailureTracker {
  const failing = new Map<string, { failure: ClientFailure; sinceMs: number }>();
  const reportOf = (operation: string, { code, boundary, retry, transportKind }: ClientFailure) => ({
    kind: 'client_resource' as const,
    domain: 'coordinator',
    operation,
    failureCode: code,
    boundary,
    retryOwner: retry?.owner ?? 'none',
    ...(transportKind && { transportKind }),
  });
  return {
    noteFailure(operation: string, failure: ClientFailure) {
      if (UNREPORTED_FAILURES.has(failure.code) || failure.transportKind === 'pre_port_settle') return;
      if (isAnswer(failure)) return;
      const before = failing.get(operation);
      if (before?.failure.code === failure.code) return;
      failing.set(operation, { failure, sinceMs: before?.sinceMs ?? clock.monotonicNow() });
      reports.reportClientFailure({ ...reportOf(operation, failure), state: 'failed' });
    },
    noteSuccess(operation: string) {
      const ended = failing.get(operation);
      if (!ended) return;
      failing.delete(operation);
      const failedMs = Math.max(0, Math.round(clock.monotonicNow() - ended.sinceMs));
      reports.reportClientFailure({ ...reportOf(operation, ended.failure), state: 'recovered', failedMs });
    },
    reset: () => failing.clear(),
  };
}

/**
 * The same source, with its calls followed. Each ends as it would have. Without an account, calls can only fail, and
 * don't count.
 */
export function withClientCallTelemetry(
  source: CoordinatorSource,
  tracker: ClientCallFailureTracker,
  session: Pick<ClientSession, 'accountScope' | 'accountSlot'>,
): CoordinatorSource {
  const methods = Object.fromEntries(
    PAGE_METHODS.map((method) => {
      const call = source[method] as (...args: unknown[]) => Promise<unknown>;
      const followed = async (...args: unknown[]) => {
        const scope = session.accountScope();
        const isHere = () => !scope.aborted && session.accountSlot.get() !== null;
        try {
          const answer = await call(...args);
          if (isHere()) tracker.noteSuccess(method);
          return answer;
        } catch (error) {
          if (error instanceof ClientError && isHere()) tracker.noteFailure(method, error.failure);
          throw error;
        }
      };
      return [method, followed];
    }),
  );
  return { ...source, ...(methods as unknown as SourceMethods) };
}
