import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';

type ConnectAppsReady = Extract<ArgsOf<'reportClientFailure'>, { kind: 'connect_apps_ready' }>;

export type ConnectAppsSurface = ConnectAppsReady['surface'];

interface ObserverOptions extends Pick<ConnectAppsReady, 'surface' | 'heldAtOpen'> {
  openedAt: number;
  now(): number;
  report(record: ConnectAppsReady): void;
}

export interface ConnectAppsReads {
  catalogSettled: boolean;
  serversSettled: boolean;
  failed: boolean;
}

/** Reports once how long a list of apps took to show its rows and to know its servers, and how that ended. */
export function createConnectAppsReadyObserver({ openedAt, now, report, ...facts }: ObserverOptions) {
  let firstRowsAt: number | undefined;
  let serversAt: number | undefined;
  let isReadyToSettle = false;
  let hasReported = false;

  function settle(outcome: ConnectAppsReady['outcome']) {
    if (hasReported) return;
    hasReported = true;
    const reportedAt = now();
    report({
      kind: 'connect_apps_ready',
      ...facts,
      outcome,
      rowsShown: firstRowsAt !== undefined,
      rowsMs: (firstRowsAt ?? reportedAt) - openedAt,
      serversMs: (serversAt ?? reportedAt) - openedAt,
    });
  }
  return {
    /** The screen has been drawn. */
    noteCommit(hasRows: boolean) {
      if (hasRows) firstRowsAt ??= now();
      if (isReadyToSettle) settle('settled');
    },
    observe({ catalogSettled, serversSettled, failed }: ConnectAppsReads) {
      if (serversSettled) serversAt ??= now();
      if (failed) settle('failed');
      // What the reads brought shows with the next commit.
      else if (catalogSettled && serversSettled) isReadyToSettle = true;
    },
    close: () => settle(isReadyToSettle ? 'settled' : 'closed_before_settle'),
  };
}
