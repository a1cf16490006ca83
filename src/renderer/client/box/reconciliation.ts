import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { ConnectionStore } from './connection.ts';

type Report = ArgsOf<'reportReconciliation'>;
type ReportOf<Kind extends Report['kind']> = Omit<Extract<Report, { kind: Kind }>, 'kind'>;

type Resync = ReportOf<'replica_resync'>;

/** `Key` tells apart the replicas of one kind. */
export interface ResyncHooks<Key = void> {
  onResyncBegin(key: Key): void;
  onResyncEnd(end: Omit<Resync, 'replica' | 'durationMs'>, key: Key): void;
}

export interface ReconciliationHooks {
  rosterResyncHooks: ResyncHooks;
  transcriptResyncHooks: ResyncHooks<string>;
  sendJournalRestoreResolution(resolution: ReportOf<'send_journal_restore'>): void;
}

export function createReconciliationHooks({
  connection,
  clock,
  report,
}: {
  connection: Pick<ConnectionStore, 'beginReplicaResync' | 'endReplicaResync'>;
  clock: Pick<Clock, 'monotonicNow'>;
  report(report: Report): void;
}): ReconciliationHooks {
  const beganAtMs = new Map<string, number>();
  function hooksFor(replica: Resync['replica']): ResyncHooks<string | void> {
    const markOf = (key: string | void) => `${replica}:${key ?? ''}`;
    return {
      onResyncBegin(key) {
        const mark = markOf(key);
        connection.beginReplicaResync(mark);
        if (!beganAtMs.has(mark)) beganAtMs.set(mark, clock.monotonicNow());
      },
      onResyncEnd(end, key) {
        const mark = markOf(key);
        connection.endReplicaResync(mark);
        const startMs = beganAtMs.get(mark);
        if (startMs === undefined) return;
        beganAtMs.delete(mark);
        const durationMs = Math.max(0, Math.round(clock.monotonicNow() - startMs));
        report({ ...end, kind: 'replica_resync', replica, durationMs });
      },
    };
  }
  return {
    rosterResyncHooks: hooksFor('roster'),
    transcriptResyncHooks: hooksFor('transcript'),
    sendJournalRestoreResolution: (resolution) => report({ ...resolution, kind: 'send_journal_restore' }),
  };
}
