import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { machineLocalToolPermissions } from '../../accounts/machines.ts';
import type { MachineRoster } from '../../../contracts/host/machines.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';

export interface LocalToolPermissionDeps {
  settings: Pick<
    TrackedDesktopSettingsStore,
    | 'getActiveAccountScope'
    | 'getAccountGeneration'
    | 'getLocalToolPermissionChoice'
    | 'getLocalToolPermissionGeneration'
    | 'getLocalToolPermissionCeiling'
    | 'setLocalToolPermission'
  >;
  getMachineId(): Promise<string>;
  /** Null while the account has no list of machines. */
  readMachines(): Promise<MachineRoster | null>;
  /** Whose box it is. Undefined while it can't be asked; it gets everything anew when it is reached again. */
  reachableBoxOf(): AccountScope | undefined;
  readBox(): Promise<BoxHostSettings>;
  writeBox(patch: HostSettingsPatch): Promise<unknown>;
  /** Called when this computer's permission was changed on another one. */
  onCurrentMachinePermissionAdopted(): void;
}

/** Tells the box how freely Bots may use each of the user's computers. */
export interface LocalToolPermissions {
  resync(): Promise<void>;
  /** Notes a permission that other code has sent or is about to send. */
  note(machineId: string, permission: LocalToolPermission | null): void;
  /** The box has been out of reach: what it holds isn't known any more. */
  forget(): void;
}

export function createLocalToolPermissions(deps: LocalToolPermissionDeps): LocalToolPermissions {
  const { settings, writeBox } = deps;
  const pushed = new Map<string, LocalToolPermission>();
  const reads = createStaleGuard();

  const note = (machineId: string, permission: LocalToolPermission | null) => {
    if (permission === null) pushed.delete(machineId);
    else pushed.set(machineId, permission);
  };
  const write = async (
    scope: AccountScope,
    patch: HostSettingsPatch,
    permissions: ReadonlyMap<string, LocalToolPermission>,
  ) => {
    if (deps.reachableBoxOf() !== scope)
      throw new AccountChangedFailure('The box now serves another account.');
    for (const machineId of permissions.keys()) note(machineId, null);
    await writeBox(patch);
    for (const [machineId, permission] of permissions) note(machineId, permission);
  };
  const push = async (scope: AccountScope, permissions: ReadonlyMap<string, LocalToolPermission>) => {
    const news = new Map([...permissions].filter(([id, permission]) => pushed.get(id) !== permission));
    if (news.size === 0 || deps.reachableBoxOf() !== scope) return;
    const { localToolPermissionByMachineId: known } = await deps.readBox();
    if (isUnknownRecord(known))
      return write(scope, { localToolPermissionByMachineId: Object.fromEntries(news) }, news);
    // An older box takes them one by one.
    for (const [machineId, localToolPermission] of news)
      await write(
        scope,
        { localToolPermission, localToolPermissionMachineId: machineId },
        new Map([[machineId, localToolPermission]]),
      );
  };

  /** False when the user has chosen anew since the list was asked for; that choice is sent separately. */
  const adopt = (permission: LocalToolPermission | undefined, generation: number) => {
    if (permission === settings.getLocalToolPermissionChoice()) return true;
    if (settings.getLocalToolPermissionGeneration() !== generation) return false;
    if (permission === undefined) return true;
    const refusal = skipRefusedSettingsWrite(
      () => settings.setLocalToolPermission(permission, { isAdopted: true }),
      'roster-local-tool-permission',
    );
    if (!refusal) deps.onCurrentMachinePermissionAdopted();
    return true;
  };

  return {
    async resync() {
      const isStale = reads.supersede();
      const { scope, hasLeft } = fenceAccount(settings);
      if (scope === undefined) return;
      const generation = settings.getLocalToolPermissionGeneration();
      try {
        const [currentMachineId, roster] = await Promise.all([deps.getMachineId(), deps.readMachines()]);
        if (isStale() || hasLeft()) return;
        // Without a list, there is only what was chosen here.
        const localToolPermission = settings.getLocalToolPermissionChoice();
        const machines = roster?.machines ?? [{ machineId: currentMachineId, localToolPermission }];
        const current = machines.find(({ machineId }) => machineId === currentMachineId);
        const isAdopted = adopt(current?.localToolPermission, generation);
        const ceiling = settings.getLocalToolPermissionCeiling();
        const permissions = new Map(
          machineLocalToolPermissions({ machines, ceiling, currentMachineId }).map(
            ({ localToolPermissionMachineId, localToolPermission }) => [
              localToolPermissionMachineId,
              localToolPermission,
            ],
          ),
        );
        if (!isAdopted) permissions.delete(currentMachineId);
        await push(scope, permissions);
      } catch (error) {
        if (error instanceof AccountChangedFailure) throw error;
        reportDesktopEdgeFailure('host-settings', 'local-tool-ceiling', error);
      }
    },
    note,
    forget: () => pushed.clear(),
  };
}
