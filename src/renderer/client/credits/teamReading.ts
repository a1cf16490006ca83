import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';

const FRESH_MS = 300_000;

/** What an enterprise team has spent or may spend. One team is held at a time: the one that was asked for last. */
export interface TeamReading<T> {
  /** Any team but the one that is held shows as not read yet. */
  snapshotsFor(teamId: number): CellView<ReadState<T>>;
  load(teamId: number): void;
  refresh(): Promise<void>;
}

export function createTeamReading<T>(
  deps: Pick<ModuleDeps, 'clock' | 'reports'>,
  { operation, read }: { operation: string; read(teamId: number): Promise<T> },
) {
  const { clock } = deps;
  let current: number | null = null;
  let settledAtMs: number | null = null;
  const reading = createHostResource<T>(deps, {
    domain: 'usage',
    operation,
    read: async () => (current === null ? null : read(current)),
  });
  const isSettled = (status: ReadState<T>['status']) => status === 'ready' || status === 'empty';
  const stopWatching = reading.onSettle(({ status }) => {
    if (isSettled(status)) settledAtMs = clock.monotonicNow();
  });

  const notRead: ReadState<T> = { status: 'loading' };
  const views = new Map<number, { view: CellView<ReadState<T>>; watchers: number }>();
  const entryOf = (teamId: number) => {
    const known = views.get(teamId);
    if (known) return known;
    const entry = {
      watchers: 0,
      view: {
        get: () => (teamId === current ? reading.snapshots.get() : notRead),
        subscribe(fn: () => void) {
          const stop = reading.snapshots.subscribe(fn);
          let isWatching = true;
          entry.watchers++;
          return () => {
            if (isWatching) entry.watchers--;
            isWatching = false;
            stop();
          };
        },
      },
    };
    views.set(teamId, entry);
    return entry;
  };

  const load = (teamId: number) => {
    if (teamId !== current) {
      current = teamId;
      settledAtMs = null;
      reading.reset();
      void reading.load();
      return;
    }
    const { status } = reading.snapshots.get();
    const isFresh =
      isSettled(status) && settledAtMs !== null && clock.monotonicNow() - settledAtMs < FRESH_MS;
    if (status === 'loading') void reading.load();
    else if (!isFresh) void reading.refresh();
  };

  return {
    snapshotsFor: (teamId: number) => entryOf(teamId).view,
    load,
    refresh: reading.refresh,
    connect() {
      for (const [teamId, { watchers }] of views) if (watchers > 0) load(teamId);
    },
    noteReconnect() {
      if (reading.snapshots.get().status === 'failed') void reading.refresh();
    },
    reset() {
      current = null;
      settledAtMs = null;
      reading.reset();
    },
    dispose() {
      stopWatching();
      reading.dispose();
    },
  };
}
