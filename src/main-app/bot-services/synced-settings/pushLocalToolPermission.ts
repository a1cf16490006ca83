import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type LocalToolPermission,
  resolveTambLocalToolPermission,
} from '../../../foundation/model/settings/localToolPermission.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import { type FieldPush, reportsOf } from './confirmedFieldPush.ts';
import type { HostSettingsPushScheduler } from './pushScheduler.ts';

export const currentMachineKey = 'local-tool-permission';

export interface PermissionPushDeps {
  getMachineId(): Promise<string>;
  settings: Pick<
    DesktopSettingsStore,
    'getActiveAccountScope' | 'getLocalToolPermissionCeiling' | 'setLocalToolPermission'
  >;
  scheduler: Pick<HostSettingsPushScheduler, 'push'>;
  wait: FieldPush['wait'];
}

/** Tells the box how freely Bots may use a computer; without `machineId`, this one. */
export async function pushLocalToolPermission(
  { getMachineId, settings, scheduler, wait }: PermissionPushDeps,
  {
    scope,
    machineId,
    permission,
  }: { scope: AccountScope | undefined; machineId?: string; permission: LocalToolPermission },
): Promise<void> {
  const isCurrentMachine = machineId === undefined || machineId === (await getMachineId());
  await scheduler.push(scope, isCurrentMachine ? currentMachineKey : `local-tool-permission:${machineId}`, {
    field: 'localToolPermission',
    readCurrent: () => ({
      localToolPermission: resolveTambLocalToolPermission(
        permission,
        settings.getLocalToolPermissionCeiling(),
      ),
      ...(machineId !== undefined && { localToolPermissionMachineId: machineId }),
    }),
    ...(machineId !== undefined && {
      // The box's answer doesn't say which computer it is about.
      confirmed: () => true,
      // A "never" holds here at once, even while the box serves somebody else.
      beforeEachRun() {
        if (isCurrentMachine && settings.getActiveAccountScope() === scope)
          settings.setLocalToolPermission(permission);
      },
    }),
    wait,
    ...reportsOf('local-tool-retry'),
  });
}
