import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { ConnectionStore } from './connection.ts';

type Report = ArgsOf<'reportReconciliation'>;
type ReportOf<Kind extends Report['kind']> = Omit<Extract<Report, { kind: Kind }>, 'kind'>;

export interface ResyncHooks {
  onResyncBegin(): void;
  onResyncEnd(end: Omit<ReportOf<'replica_resync'>, 'replica' | 'durationMs'>): void;
}

/** Each transcript times its own resyncs. */
export interface ReconciliationHooks {
  rosterResyncHooks: ResyncHooks;
  sendJournalRestoreResolution(resolution: ReportOf<'send_journal_restore'>): void;
}

const ROSTER_KEY = 'roster';

export function createReconciliationHooks({
  connection,
  clock,
  report,
}: {
  connection: Pick<ConnectionStore, 'beginReplicaResync' | 'endReplicaResync'>;
  clock: Pick<Clock, 'monotonicNow'>;
  report(report: Report): void;
}): ReconciliationHooks {
  let beganAtMs: number | null = null;
  return {
    rosterResyncHooks: {
      onResyncBegin() {
        connection.beginReplicaResync(ROSTER_KEY);
        beganAtMs ??= clock.monotonicNow();
      },
      onResyncEnd(end) {
        connection.endReplicaResync(ROSTER_KEY);
        if (beganAtMs === null) return;
        const durationMs = Math.max(0, Math.round(clock.monotonicNow() - beganAtMs));
        beganAtMs = null;
        report({ ...end, kind: 'replica_resync', replica: 'roster', durationMs });
      },
    },
    sendJournalRestoreResolution: (resolution) => report({ ...resolution, kind: 'send_journal_restore' }),
  };
}
