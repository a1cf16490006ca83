import { hostname } from 'node:os';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { createMachineRegistrationGate, type MachineRegistrationGate } from './machineRegistration.ts';
import { listTambMachines, registerTambMachine } from './machines.ts';
import { checkMachineStoragePrivacy } from './readings/privacyMode.ts';

/** This computer, as the accounts know it that sign in here. */
export interface ThisMachine {
  registration: MachineRegistrationGate;
  /** Null for an account that has no list of its computers. */
  readMessagesEnabled(accountSlot: string): Promise<boolean | null>;
}

export function createThisMachine(
  access: BackendAccess,
  settings: Pick<DesktopSettingsStore, 'getLocalToolPermissionChoice'>,
): ThisMachine {
  const registration = createMachineRegistrationGate({
    isEnabled: (accountSlot) => checkMachineStoragePrivacy(access, { accountSlot, policy: 'account' }),
    register: (accountSlot) =>
      registerTambMachine(access, {
        accountSlot,
        label: hostname(),
        localToolPermission: settings.getLocalToolPermissionChoice(),
      }),
    onProblem: (error) => reportDesktopEdgeFailure('mivren-auth', 'machine-registration', error),
  });
  return {
    registration,
    async readMessagesEnabled(accountSlot) {
      const isRegistered = await registration.ensure({
        kind: 'logged-in',
        authId: accountSlot,
        profileReady: false,
      });
      const roster = isRegistered ? await listTambMachines(access, { accountSlot }) : null;
      return roster?.machines.find(({ isCurrent }) => isCurrent)?.messagesEnabled ?? null;
    },
  };
}
