import { hostname } from 'node:os';
import type { MachineRoster } from '../../contracts/host/machines.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { ownMember } from '../../foundation/validate/records.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../main-core/settings/trackedSettingsStore.ts';
import { settledPermission } from '../local-tools/commandPermission.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { createMachineRegistrationGate, type MachineRegistrationGate } from './machineRegistration.ts';
import { listTambMachines, registerTambMachine, updateTambMachineLocalToolPermission } from './machines.ts';
import { checkMachineStoragePrivacy } from './account-data/privacyMode.ts';

/** This computer, as known to the accounts that sign in here. */
export interface ThisMachine {
  registration: MachineRegistrationGate;
  /** The account's computers, once the list has what was chosen here while it couldn't be reached. */
  readMachines(accountSlot: string): Promise<MachineRoster | null>;
  /** Null for an account that has no list of its computers. */
  readMessagesEnabled(accountSlot: string): Promise<boolean | null>;
}

const write = (change: () => void) => skipRefusedSettingsWrite(change, 'roster-local-tool-permission');

export function createThisMachine({
  access,
  settings,
  onPermissionAdopted,
}: {
  access: BackendAccess;
  settings: TrackedDesktopSettingsStore;
  /** Called when this computer's permission was changed on another one. */
  onPermissionAdopted(): void;
}): ThisMachine {
  /**
   * Accounts that this computer was removed from, once that has been obeyed. What is chosen here after that is newer.
   */
  const removedFrom = new Set<string>();

  /** Also brings together what the list and this computer's own settings say of its permission. */
  const readSettled = async (accountSlot: string): Promise<MachineRoster> => {
    const scope = accountScopeOfPrincipal({ principal: accountSlot });
    const generation = settings.getLocalToolPermissionGeneration();
    const roster = await listTambMachines(access, { accountSlot });
    const current = roster.machines.find(({ isCurrent }) => isCurrent);
    const listed = current?.localToolPermission;
    const isSignedIn = (settings.getActiveAccountScope() ?? scope) === scope;
    // What the user has chosen meanwhile is sent to the list separately.
    const isSuperseded = settings.getLocalToolPermissionGeneration() !== generation;
    if (!isSignedIn || isSuperseded) return roster;
    if (!roster.currentMachineRemoved) removedFrom.delete(accountSlot);
    else if (!removedFrom.has(accountSlot)) {
      removedFrom.add(accountSlot);
      // Nothing may run here unasked any more.
      if (settings.getLocalToolPermissionChoice() === 'always') {
        write(() => settings.setLocalToolPermission('ask', { isAdopted: true }));
        onPermissionAdopted();
      }
    }
    if (!current || !listed) return roster;

    const { machineId } = current;
    const account = settings.accountScopedSettingsFor(scope);
    const localToolPermission = settledPermission({
      chosen: account?.localToolPermission,
      listed,
      lastListed: ownMember(account?.localToolPermissionByMachineId ?? {}, machineId),
    });
    if (localToolPermission !== settings.getLocalToolPermissionChoice()) {
      write(() => settings.setLocalToolPermission(localToolPermission, { isAdopted: true }));
      onPermissionAdopted();
    }
    if (localToolPermission !== listed)
      await updateTambMachineLocalToolPermission(access, { accountSlot, machineId, localToolPermission });
    if (settings.getActiveAccountScope() === scope)
      write(() =>
        settings.setLocalToolPermissionForMachine(machineId, localToolPermission, { isAdopted: true }),
      );
    const machines = roster.machines.map((one) => (one === current ? { ...one, localToolPermission } : one));
    return { ...roster, machines };
  };

  const onProblem = (error: unknown) =>
    reportDesktopEdgeFailure('mivren-auth', 'machine-registration', error);
  const gate = createMachineRegistrationGate({
    isEnabled: (accountSlot) => checkMachineStoragePrivacy(access, { accountSlot, policy: 'account' }),
    async register(accountSlot) {
      await readSettled(accountSlot);
      await registerTambMachine(access, {
        accountSlot,
        label: hostname(),
        localToolPermission: settings.getLocalToolPermissionChoice(),
      });
    },
    onProblem,
  });
  const isRegistered = (accountSlot: string) =>
    gate.ensure({ kind: 'logged-in', authId: accountSlot, profileReady: false });

  return {
    registration: {
      ...gate,
      /** The caller shows the list next, and what was chosen on another computer must hold here by then. */
      async ensure(status) {
        const isKnown = await gate.ensure(status);
        if (isKnown && status.kind === 'logged-in' && status.authId !== undefined)
          await readSettled(status.authId).catch(onProblem);
        return isKnown;
      },
    },
    readMachines: async (accountSlot) =>
      (await isRegistered(accountSlot)) ? readSettled(accountSlot) : null,
    async readMessagesEnabled(accountSlot) {
      const roster = (await isRegistered(accountSlot))
        ? await listTambMachines(access, { accountSlot })
        : null;
      return roster?.machines.find(({ isCurrent }) => isCurrent)?.messagesEnabled ?? null;
    },
  };
}
