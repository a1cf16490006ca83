import {
  type BoxMigration,
  type BoxMigrationPhase,
  hasMigrationEnded,
} from '../../../contracts/host/boxState.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';

export interface BoxMigrationSnapshot {
  phase: BoxMigrationPhase | null;
  detail: string;
  operationId: string | null;
  /** Phases that the operation has passed through, without its end. */
  migrationPhases: readonly BoxMigrationPhase[];
}

export interface BoxMigrationFeed {
  snapshots: CellView<BoxMigrationSnapshot>;
  getRawEvent(): BoxMigration | null;
}

export interface BoxMigrationStore extends BoxMigrationFeed {
  ingestBoxMigration(event: BoxMigration): void;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

const NO_MIGRATION: BoxMigrationSnapshot = {
  phase: null,
  detail: '',
  operationId: null,
  migrationPhases: [],
};

function snapshotAfter(before: BoxMigrationSnapshot, event: BoxMigration | null): BoxMigrationSnapshot {
  if (!event) return { ...before, phase: null, detail: '' };
  const { phase, detail } = event;
  const operationId = event.operationId || null;
  // Without ids, only the end of one operation tells that the next event begins another.
  const isNew =
    operationId !== before.operationId ||
    (operationId === null && (before.phase === null || hasMigrationEnded(before.phase)));
  const passed = isNew ? [] : before.migrationPhases;
  const isListed = hasMigrationEnded(phase) || passed.at(-1) === phase;
  return { phase, detail, operationId, migrationPhases: isListed ? passed : [...passed, phase] };
}

export function pollBoxMigrationStatus(desktop: {
  getBoxMigrationStatus(): Promise<BoxMigration | null>;
}): BoxMigrationStore {
  const snapshots = createCell(NO_MIGRATION, { name: 'box-migration' });
  const reads = createStaleGuard();
  let life: 'idle' | 'connected' | 'disposed' = 'idle';
  let raw: BoxMigration | null = null;

  const apply = (event: BoxMigration | null) => {
    if (structuralEquals(event, raw)) return;
    raw = event;
    snapshots.update((before) => snapshotAfter(before, event));
  };
  const read = async () => {
    const isStale = reads.supersede();
    // After a failure the last snapshot stands, until the next reconnect.
    const event = await desktop.getBoxMigrationStatus().catch(() => undefined);
    if (isStale() || event === undefined) return;
    if (event || !raw || !hasMigrationEnded(raw.phase)) apply(event);
  };

  return {
    snapshots,
    getRawEvent: () => raw,
    ingestBoxMigration(event) {
      if (life === 'disposed') return;
      reads.invalidate();
      apply(event);
    },
    connect() {
      if (life !== 'idle') return;
      life = 'connected';
      void read();
    },
    noteReconnect() {
      if (life === 'connected') void read();
    },
    reset() {
      if (life === 'disposed') return;
      reads.invalidate();
      life = 'idle';
      raw = null;
      snapshots.set(NO_MIGRATION);
    },
    dispose() {
      reads.invalidate();
      life = 'disposed';
    },
  };
}
