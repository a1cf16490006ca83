import { invariant } from '../../foundation/errors/invariant.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import {
  type Machine,
  type MachineRoster,
  TAMB_MACHINE_LABEL_MAX_LENGTH,
} from '../../contracts/host/machines.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import type { MachineRegistrationGate } from './machineRegistration.ts';
import {
  listTambMachines,
  MachineRemovalRefusedError,
  removeTambMachine,
  updateTambMachineLabel,
  updateTambMachineLocalToolPermission,
  updateTambMachineMessagesEnabled,
} from './machines.ts';
import { checkMachineStoragePrivacy } from './account-data/privacyMode.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface AccountMachines {
  /** Null while the account's computers may not be stored, or this one isn't among them. */
  getMachines(): Promise<MachineRoster | null>;
  updateMachineLabel(change: { machineId: string; label: string }): Promise<Machine>;
  removeMachine(removal: { machineId: string; expectedAccountScope: AccountScope }): Promise<void>;
  updateMachineLocalToolPermission(change: {
    machineId: string;
    localToolPermission: LocalToolPermission;
    expectedAccountScope: AccountScope;
  }): Promise<Machine>;
  /** Answers with what is in force. */
  updateCurrentMachineMessagesEnabled(change: {
    messagesEnabled: boolean;
    expectedAccountScope: AccountScope;
  }): Promise<boolean>;
}

const isMachineId = (id: string): boolean => id.length > 0 && id.length < 128;
const isLabel = (label: string): boolean =>
  label !== '' && Array.from(label).length <= TAMB_MACHINE_LABEL_MAX_LENGTH;

export function createAccountMachines({
  access,
  account,
  registration,
}: {
  access: BackendAccess;
  account: SignedInAccount;
  registration: Pick<MachineRegistrationGate, 'ensure'>;
}): AccountMachines {
  const isMachineStorageAllowed = (accountSlot: string) =>
    checkMachineStoragePrivacy(access, { accountSlot, policy: 'account' });
  // Each change first asks for the privacy mode, so an older one could otherwise be written last.
  const labelChanges = createKeyedTaskQueue();

  return {
    async getMachines() {
      await account.requireSlot('Machine roster requires a signed-in account.');
      return account.read(async (_, accountSlot) => {
        if (!(await isMachineStorageAllowed(accountSlot))) return null;
        if (!(await registration.ensure(await account.getStatus()))) return null;
        return listTambMachines(access, { accountSlot });
      });
    },
    async updateMachineLabel({ machineId, label: text }) {
      const label = text.trim();
      invariant(
        isMachineId(machineId) && isLabel(label),
        'Machine label update requires a bounded machine id and label.',
      );
      const accountSlot = await account.requireSlot('Machine label update requires sign-in.');
      return labelChanges.run(`${accountSlot} ${machineId}`, async () => {
        invariant(
          await isMachineStorageAllowed(accountSlot),
          'Machine label update requires storage access.',
        );
        return updateTambMachineLabel(access, { accountSlot, machineId, label });
      });
    },
    async removeMachine({ machineId, expectedAccountScope: scope }) {
      invariant(isMachineId(machineId), 'Machine removal requires a bounded machine id.');
      const accountSlot = await account.requireSlot('Machine removal requires sign-in.', {
        scope,
        changedText: 'Account changed before machine removal.',
      });
      if (!(await isMachineStorageAllowed(accountSlot))) throw new MachineRemovalRefusedError('storage_off');
      await removeTambMachine(access, { accountSlot, machineId });
    },
    async updateMachineLocalToolPermission({ machineId, localToolPermission, expectedAccountScope: scope }) {
      const accountSlot = await account.requireSlot('Machine permission update requires sign-in.', {
        scope,
        changedText: 'Account changed before machine permission update.',
      });
      invariant(
        await isMachineStorageAllowed(accountSlot),
        'Machine permission update requires storage access.',
      );
      return updateTambMachineLocalToolPermission(access, { accountSlot, machineId, localToolPermission });
    },
    async updateCurrentMachineMessagesEnabled({ messagesEnabled, expectedAccountScope: scope }) {
      const accountSlot = await account.requireSlot('Messages setting update requires sign-in.', {
        scope,
        changedText: 'Account changed before Messages setting update.',
      });
      invariant(
        await isMachineStorageAllowed(accountSlot),
        'Messages setting update requires storage access.',
      );
      const machineId = await access.getMachineId();
      const machine = await updateTambMachineMessagesEnabled(access, {
        accountSlot,
        machineId,
        messagesEnabled,
      });
      return machine.messagesEnabled === true;
    },
  };
}
