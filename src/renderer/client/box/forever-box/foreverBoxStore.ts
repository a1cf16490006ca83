import {
  type ForeverBoxStatus,
  type HandBackTrigger,
  parseForeverBoxStatus,
} from '../../../../contracts/coordinator/foreverBox.ts';
import type { ComputerAction } from '../../../../contracts/coordinator/watchChanges.ts';
import type { Demand } from '../../../../foundation/edge/portSession.ts';
import { createListeners, type Stop } from '../../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import { type ForeverBoxSnapshot, UNREAD_BOX } from './boxRecord.ts';
import { createBoxRecords } from './boxRecords.ts';
import { handBack, type HandBackDeps } from './handBack.ts';
import { type BoxCallDeps, createBoxCalls } from './boxCalls.ts';

/** The computers of the Bots. A box goes by the id of its Bot. */
export interface ForeverBoxStore {
  /** Changes whenever any box publishes. */
  versionSnapshots: CellView<number>;
  /** The same object until something in it changes. */
  getStatus(boxId: string): ForeverBoxSnapshot;
  getMostRecentStatus(): ForeverBoxStatus | null;
  /** Keeps the box read while a view shows it. */
  retain(boxId: string): Stop;
  /** Only the demand `person` wakes a sleeping box. Neither call rejects. */
  readStatus(boxId: string, options?: { demand?: Demand }): Promise<void>;
  ensure(boxId: string, options?: { demand?: Demand }): Promise<void>;
  handBack(agentId: string, trigger?: HandBackTrigger): Promise<void>;
  subscribeComputerActions(fn: (action: ComputerAction) => void): Stop;
  ingestStatus(payload: unknown): void;
  ingestComputerActions(event: { actions: ComputerAction[] }): void;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

export function createForeverBoxStore(deps: Omit<BoxCallDeps & HandBackDeps, 'records'>): ForeverBoxStore {
  const records = createBoxRecords(deps.roster);
  const calls = createBoxCalls({ ...deps, records });
  const actions = createListeners<[ComputerAction]>();
  let life: 'idle' | 'connected' | 'disposed' = 'idle';

  const readStatus: ForeverBoxStore['readStatus'] = async (boxId, { demand = 'background' } = {}) => {
    if (life === 'connected') await calls.read(records.open(boxId), demand);
  };
  const readRetained = () => {
    for (const { boxId, watchers } of records.all()) if (watchers > 0) void readStatus(boxId);
  };
  const stopFollowingRoster = deps.roster.snapshots.subscribe(() => records.all().forEach(records.publish));

  return {
    versionSnapshots: records.versionSnapshots,
    getStatus: (boxId) => records.find(boxId)?.published ?? UNREAD_BOX,
    getMostRecentStatus: records.mostRecentStatus,
    retain(boxId) {
      const record = records.open(boxId);
      if (record.watchers++ === 0) void readStatus(boxId);
      let isReleased = false;
      return () => {
        if (!isReleased) record.watchers--;
        isReleased = true;
      };
    },
    readStatus,
    async ensure(boxId, { demand = 'background' } = {}) {
      if (life !== 'disposed') await calls.ensure(records.open(boxId), demand);
    },
    async handBack(agentId, trigger = 'button') {
      if (life !== 'disposed') await handBack({ ...deps, records }, agentId, trigger);
    },
    subscribeComputerActions: actions.add,
    ingestStatus(payload) {
      const status = parseForeverBoxStatus(payload);
      if (status && life !== 'disposed') records.applyStatus(status, records.nextSeq());
    },
    ingestComputerActions: (event) => event.actions.forEach((action) => actions.tell(action)),
    connect() {
      if (life === 'idle') life = 'connected';
      readRetained();
    },
    noteReconnect: readRetained,
    reset() {
      if (life === 'connected') life = 'idle';
      records.reset();
    },
    dispose() {
      life = 'disposed';
      stopFollowingRoster();
      records.reset();
    },
  };
}
