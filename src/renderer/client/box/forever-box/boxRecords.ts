import type { ForeverBoxStatus } from '../../../../contracts/coordinator/foreverBox.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createStaleGuard, type IsStale } from '../../../../foundation/tasks/staleGuard.ts';
import { isServerHosted } from '../../roster/agentRow.ts';
import type { RosterReader } from '../../roster/rosterStore.ts';
import { type ForeverBoxRecord, NO_FACTS, snapshotOf, UNREAD_BOX } from './boxRecord.ts';

export type BoxRoster = Pick<RosterReader, 'snapshots'>;

/**
 * Answers and pushes overtake one another, so each fact has a number: a call takes it when it starts, a push when
 * it arrives. A fact counts only if no later one has been applied to its box.
 */
export interface BoxRecords {
  versionSnapshots: CellView<number>;
  find(boxId: string): ForeverBoxRecord | undefined;
  open(boxId: string): ForeverBoxRecord;
  all(): ForeverBoxRecord[];
  mostRecentStatus(): ForeverBoxStatus | null;
  nextSeq(): number;
  /** Stale once the account has changed. */
  watchAccount(): IsStale;
  /** Both publish the record, also when the fact came too late. */
  applyStatus(status: ForeverBoxStatus, seq: number): void;
  applyReadState(record: ForeverBoxRecord, state: 'known' | 'error', seq: number): void;
  publish(record: ForeverBoxRecord): void;
  reset(): void;
}

export function createBoxRecords(roster: BoxRoster): BoxRecords {
  const records = new Map<string, ForeverBoxRecord>();
  const versionSnapshots = createCell(0, { name: 'forever-box' });
  const accounts = createStaleGuard();
  let newestSeq = 0;
  let mostRecent: ForeverBoxStatus | null = null;

  const publish = (record: ForeverBoxRecord) => {
    // The backend tells of its Bots' handoffs; the box may know nothing of them.
    const row = roster.snapshots.get().agentsById.get(record.boxId);
    record.handoff = (isServerHosted(row) ? row?.boxHandoff : record.status?.handoff) ?? null;
    const snapshot = snapshotOf(record);
    if (structuralEquals(snapshot, record.published)) return;
    record.published = snapshot;
    versionSnapshots.update((version) => version + 1);
  };

  const open = (boxId: string) => {
    const known = records.get(boxId);
    if (known) return known;
    const record = { ...NO_FACTS, boxId, appliedFactSeq: 0, watchers: 0, published: UNREAD_BOX };
    records.set(boxId, record);
    return record;
  };

  return {
    versionSnapshots,
    find: (boxId) => records.get(boxId),
    open,
    all: () => [...records.values()],
    mostRecentStatus: () => mostRecent,
    nextSeq: () => ++newestSeq,
    watchAccount: accounts.watch,
    publish,
    applyStatus(status, seq) {
      const record = open(status.agentId);
      if (seq < record.appliedFactSeq) return publish(record);
      record.appliedFactSeq = seq;
      if (!structuralEquals(status, record.status)) mostRecent = record.status = status;
      record.settledReadState = null;
      const wake = record.personWake;
      if (wake && seq > wake.startSeq) {
        wake.isRunningSinceStart = status.state === 'running';
        if (wake.isRunningSinceStart && wake.outcome === 'failed') wake.outcome = 'woke';
      }
      publish(record);
    },
    applyReadState(record, state, seq) {
      if (seq >= record.appliedFactSeq) {
        record.appliedFactSeq = seq;
        record.settledReadState = state;
      }
      publish(record);
    },
    reset() {
      accounts.invalidate();
      mostRecent = null;
      for (const record of records.values()) {
        Object.assign(record, NO_FACTS, { appliedFactSeq: newestSeq, published: UNREAD_BOX });
        if (record.watchers === 0) records.delete(record.boxId);
      }
      versionSnapshots.update((version) => version + 1);
    },
  };
}
