import type { Machine, MachineRoster } from '../../../contracts/host/machines.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal } from '../transport/failures.ts';

/** The computers and phones of the account. */
export interface MachinesStore {
  snapshots: CellView<ReadState<MachineRoster>>;
  /** This computer's id. It is known without the list, which some accounts don't keep. */
  ownId: Pick<Resource<string>, 'snapshots' | 'load'>;
  bindAuth(accountSlot: string | null): void;
  load(): Promise<void>;
  refresh(): Promise<void>;
  updateLabel(change: { machineId: string; label: string }): Promise<void>;
  remove(machine: { machineId: string }): Promise<void>;
  notePermission(machineId: string, permission: LocalToolPermission): void;
  isCurrent(machineId: string): boolean;
  noteReconnect(): void;
  dispose(): void;
}

export function createMachinesStore(deps: HostReadDeps): MachinesStore {
  const { desktop } = deps;
  let bound: string | null = null;
  const roster = createHostResource(deps, {
    domain: 'computer',
    operation: 'getTambMachines',
    freshMs: 0,
    async read() {
      if (bound === null) return null;
      const answer = await desktop.getTambMachines();
      if (!answer) throw hostRefusal(failureCodes.unavailable, 'This account keeps no list of computers.');
      return answer;
    },
  });
  const ownId = createHostResource(deps, {
    domain: 'computer',
    operation: 'getMachineId',
    read: () => desktop.getMachineId(),
  });
  const shown = () => shownValue(roster.snapshots.get());
  const edit = (change: (machines: Machine[]) => Machine[]) => {
    const value = shown();
    if (value) roster.ingest({ ...value, machines: change(value.machines) });
  };
  const editOne = (machineId: string, change: (machine: Machine) => Machine) =>
    edit((all) => all.map((machine) => (machine.machineId === machineId ? change(machine) : machine)));
  const whileBound = (read: () => Promise<void>) => async () => (bound === null ? undefined : read());

  return {
    snapshots: roster.snapshots,
    ownId,
    bindAuth(accountSlot) {
      if (accountSlot === bound) return;
      bound = accountSlot;
      roster.reset();
      if (bound === null) return;
      void ownId.load();
      void roster.load();
    },
    load: whileBound(roster.load),
    refresh: whileBound(roster.refresh),
    async updateLabel({ machineId, label }) {
      invariant(bound !== null, 'Machine label update requires a signed-in account.');
      invariant(shown(), 'Machine label update requires a loaded roster.');
      const updated = await desktop.updateTambMachineLabel({ machineId, label });
      invariant(updated.machineId === machineId, 'Machine label update returned another machine.');
      invariant(shown(), 'Machine label update requires a loaded roster.');
      editOne(machineId, () => updated);
    },
    async remove({ machineId }) {
      invariant(bound !== null, 'Machine removal requires a signed-in account.');
      await desktop.removeTambMachine({ machineId, accountSlot: bound });
      edit((all) => all.filter((machine) => machine.machineId !== machineId));
    },
    notePermission: (machineId, localToolPermission) =>
      editOne(machineId, (machine) => ({ ...machine, localToolPermission })),
    isCurrent: (machineId) => shownValue(ownId.snapshots.get()) === machineId,
    noteReconnect() {
      if (bound !== null) void roster.heal();
    },
    dispose() {
      ownId.dispose();
      roster.dispose();
    },
  };
}
