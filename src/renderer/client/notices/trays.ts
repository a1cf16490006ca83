import type { BoxTray } from '../../../contracts/coordinator/methods/trays.ts';
import type { TurnFailureRecord } from '../../../contracts/coordinator/turnFailureRecord.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import type { ModuleDeps } from '../clientModule.ts';
import type { CoordinatorSource } from '../transport/source.ts';

export interface FailedTurn extends TurnFailureRecord {
  /** The key of the chat in which its prompt was written, once that is known. */
  chatKey?: string;
}

/** The failures that stand over the composer until the user dismisses them. */
export interface TraysStore {
  /** Those that the box keeps. */
  snapshots: CellView<ReadState<readonly BoxTray[]>>;
  /** The backend keeps none, so the page does: the last of each chat. */
  turnFailures: CellView<readonly FailedTurn[]>;
  /** Ids of all failures from before the user last got more usage. Those of a spent limit would pass now. */
  beforeMoreUsage: CellView<ReadonlySet<string>>;
  startedAtMs: number;
  refresh(): void;
  /** The same turn may come again, to add its chat. A chat that is known stays when a later call leaves it out. */
  ingestTurnFailure(failure: FailedTurn): void;
  noteMoreUsage(): void;
  dismiss(trayId: string): Promise<void>;
  clear(): Promise<void>;
  reset(): void;
  dispose(): void;
}

export interface TraysDeps extends Pick<ModuleDeps, 'clock'> {
  source: Pick<CoordinatorSource, 'getTrays' | 'dismissTray' | 'clearTrays'>;
}

const TURN_TRAY_PREFIX = 'server-turn:';
export const turnTrayId = ({ turnId }: Pick<TurnFailureRecord, 'turnId'>): string =>
  TURN_TRAY_PREFIX + turnId;

export function createTraysStore({ source, clock }: TraysDeps): TraysStore {
  /** Those that the user has just dismissed. The box may still list them for a while. */
  const leaving = new Set<string>();
  const staying = (trays: readonly BoxTray[]) =>
    leaving.size === 0 ? trays : trays.filter(({ id }) => !leaving.has(id));
  const ofBox = createResource<readonly BoxTray[]>({
    name: 'trays',
    clock,
    read: async () => staying(await source.getTrays()),
  });
  const turnFailures = createCell<readonly FailedTurn[]>([], { name: 'turn-failures' });
  const beforeMoreUsage = createCell<ReadonlySet<string>>(new Set(), { name: 'trays-before-more-usage' });
  const shownOfBox = () => shownValue(ofBox.snapshots.get()) ?? [];
  const refresh = () => void ofBox.refresh();

  const removeFromBox = async (ids: readonly string[], call: () => Promise<unknown>) => {
    for (const id of ids) leaving.add(id);
    ofBox.ingest(staying(shownOfBox()));
    try {
      await call();
    } finally {
      for (const id of ids) leaving.delete(id);
      // What couldn't be removed comes back. The change above has also ended any read under way.
      refresh();
    }
  };

  return {
    snapshots: ofBox.snapshots,
    turnFailures,
    beforeMoreUsage,
    startedAtMs: clock.now(),
    refresh,
    ingestTurnFailure: (told) =>
      turnFailures.update((known) => {
        const failure = { ...known.find(({ turnId }) => turnId === told.turnId), ...told };
        const isElsewhere = ({ agentId, sessionId, chatKey }: FailedTurn) =>
          agentId !== failure.agentId || sessionId !== failure.sessionId || chatKey !== failure.chatKey;
        return [...known.filter((other) => other.turnId !== failure.turnId && isElsewhere(other)), failure];
      }),
    noteMoreUsage: () =>
      beforeMoreUsage.set(
        new Set([...shownOfBox().map(({ id }) => id), ...turnFailures.get().map(turnTrayId)]),
      ),
    async dismiss(id) {
      if (id.startsWith(TURN_TRAY_PREFIX))
        turnFailures.update((known) => known.filter((failure) => turnTrayId(failure) !== id));
      else await removeFromBox([id], () => source.dismissTray({ id }));
    },
    async clear() {
      turnFailures.set([]);
      const ids = shownOfBox().map(({ id }) => id);
      // A box without trays isn't woken for this.
      if (ids.length > 0) await removeFromBox(ids, () => source.clearTrays());
    },
    reset() {
      ofBox.reset();
      turnFailures.set([]);
      beforeMoreUsage.set(new Set());
    },
    dispose: ofBox.dispose,
  };
}
