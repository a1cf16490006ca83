import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountMachines } from './accountMachines.ts';

export const machineHandlers = ({ api }: { api: AccountMachines }) =>
  ({
    getTambMachines: api.getMachines,
    updateTambMachineLabel: api.updateMachineLabel,
    removeTambMachine: ({ machineId, accountSlot }) =>
      api.removeMachine({
        machineId,
        expectedAccountScope: accountScopeOfPrincipal({ principal: accountSlot }),
      }),
  }) satisfies Partial<MainEdgeHandlers>;
