import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { MACHINE_REMOVAL_REFUSED } from '../../foundation/model/accounts/machineRemovalRefusal.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountMachines } from './accountMachines.ts';
import { MachineRemovalRefusedError } from './machines.ts';

function refuseWithReason(error: unknown): never {
  if (!(error instanceof MachineRemovalRefusedError)) throw error;
  throw new EdgeCallFailure({ code: MACHINE_REMOVAL_REFUSED, detail: error.refusal });
}

export const machineHandlers = ({ api }: { api: AccountMachines }) =>
  ({
    getTambMachines: api.getMachines,
    updateTambMachineLabel: api.updateMachineLabel,
    removeTambMachine: ({ machineId, accountSlot }) =>
      api
        .removeMachine({
          machineId,
          expectedAccountScope: accountScopeOfPrincipal({ principal: accountSlot }),
        })
        .catch(refuseWithReason),
  }) satisfies Partial<MainEdgeHandlers>;
