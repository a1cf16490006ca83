import { reasonClassOf } from './helperErrors.ts';

export interface LaunchStatistics {
  startedAt: number;
  launches: number;
  closedRetries: number;
  waitedForExit: boolean;
  firstLaunchAt?: number;
}

export type LaunchReport = {
  launches: number;
  closed_retries: number;
  waited_for_exit: boolean;
  total_ms: number;
} & ({ outcome: 'ok'; launch_wait_ms?: number } | { outcome: 'failed'; reason: string });

export type LaunchReportSink = (
  report: LaunchReport & { caller: 'device-tools' | 'location'; op: 'status' | 'request_permission' },
) => void;

/** The report of a launch. A call that simply worked has none. */
export function launchReportOf(
  statistics: LaunchStatistics,
  failure?: { error: unknown },
): LaunchReport | undefined {
  const { startedAt, launches, closedRetries, waitedForExit, firstLaunchAt } = statistics;
  const since = (time: number) => Math.round(performance.now() - time);
  const common = {
    launches,
    closed_retries: closedRetries,
    waited_for_exit: waitedForExit,
    total_ms: since(startedAt),
  };
  if (failure) return { ...common, outcome: 'failed', reason: reasonClassOf(failure.error) };
  if (launches === 0 && closedRetries === 0) return undefined;
  return {
    ...common,
    outcome: 'ok',
    ...(firstLaunchAt !== undefined && { launch_wait_ms: since(firstLaunchAt) }),
  };
}
