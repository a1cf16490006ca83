import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import type { MachinesStore } from './machines.ts';

/** How freely Bots may use the tools of this computer. */
export interface LocalToolPermissionStore {
  snapshots: CellView<ReadState<LocalToolPermission>>;
  load(): Promise<void>;
  refresh(): Promise<void>;
  /**
   * Sets this computer's permission, unless another computer is named. Returns the permission that applies, which the
   * team's ceiling may have lowered.
   */
  setPermission(permission: LocalToolPermission, machineId?: string): Promise<LocalToolPermission>;
  /** An approval is for one request, and has its id. */
  recordApproval(approval: ArgsOf<'recordLocalToolApproval'>): Promise<void>;
  retireApproval(approvalId: string): Promise<void>;
  clearApprovals(): Promise<void>;
  recordStandingGrant(grant: ArgsOf<'recordLocalToolStandingGrant'>): Promise<{ stored: boolean }>;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

export function createLocalToolPermissionStore(
  deps: HostReadDeps & { machines: MachinesStore },
): LocalToolPermissionStore {
  const { desktop, machines } = deps;
  const { snapshots, load, refresh, heal, write, reset, dispose } = createHostResource(deps, {
    domain: 'permissions',
    operation: 'getLocalToolPermission',
    read: () => desktop.getLocalToolPermission(),
  });
  const thisMachineId = () =>
    shownValue(machines.snapshots.get())?.machines.find(({ isCurrent }) => isCurrent)?.machineId;

  return {
    snapshots,
    load,
    refresh,
    async setPermission(permission, machineId) {
      const save = () => desktop.setLocalToolPermission({ permission, ...(machineId && { machineId }) });
      const isOwn = machineId === undefined || machines.isCurrent(machineId);
      const inForce = await (isOwn ? write(save) : save()).catch((error: unknown) => {
        // Perhaps only the answer was lost. The list tells which permission applies.
        void machines.refresh();
        throw error;
      });
      const listedId = machineId ?? thisMachineId();
      if (listedId !== undefined) machines.notePermission(listedId, inForce);
      return inForce;
    },
    recordApproval: (approval) => desktop.recordLocalToolApproval(approval),
    retireApproval: (approvalId) => desktop.retireLocalToolApproval({ approvalId }),
    clearApprovals: () => desktop.clearLocalToolApprovals(),
    recordStandingGrant: (grant) => desktop.recordLocalToolStandingGrant(grant),
    noteReconnect: () => void heal(),
    reset,
    dispose,
  };
}
