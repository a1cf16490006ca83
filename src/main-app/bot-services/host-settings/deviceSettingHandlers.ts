import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type LocalToolPermission,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../../foundation/model/settings/localToolPermission.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { type FencedAccount, fenceAccount } from '../../accounts/accountFence.ts';
import type { AccountMachines } from '../../accounts/accountMachines.ts';
import type { MessagesMirror } from '../../accounts/messagesMirror.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { confirmedFieldPush, reportsOf } from './confirmedFieldPush.ts';
import { type PermissionPushDeps, pushLocalToolPermission } from './pushLocalToolPermission.ts';

export interface DeviceSettingHandlerDeps
  extends PermissionPushDeps,
    Pick<MessagesMirror, 'claimMessagesEnabledMirror'> {
  settings: TrackedDesktopSettingsStore;
  machines: Pick<
    AccountMachines,
    'getMachines' | 'updateMachineLocalToolPermission' | 'updateCurrentMachineMessagesEnabled'
  >;
  boxAccountScope(): AccountScope | undefined;
  syncHostSettingsToBox: HostSettingsSync['push'];
  emitWebauthnProxyChanged(isEnabled: boolean): void;
  hasMessages: boolean;
}

/** What Bots may do with this computer. Each choice holds here first, and then goes to the box. */
export function deviceSettingHandlers(deps: DeviceSettingHandlerDeps) {
  const { settings, machines, syncHostSettingsToBox, wait } = deps;
  // A slow "always" must overtake a later "never" neither here nor in the list.
  const ownChoices = createStaleGuard();
  const listedSaves = createKeyedTaskQueue();

  async function setListedPermission(
    { scope, hasLeft }: FencedAccount,
    machineId: string,
    permission: LocalToolPermission,
    isSuperseded?: IsStale,
  ) {
    invariant(scope !== undefined, 'Machine permission update requires sign-in.');
    const { localToolPermission: inForce = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION } = await listedSaves.run(
      machineId,
      () =>
        machines.updateMachineLocalToolPermission({
          machineId,
          localToolPermission: permission,
          expectedAccountScope: scope,
        }),
    );
    invariant(!hasLeft(), 'The active account changed before the permission update completed.');
    // By this, a later start knows a choice that the list hasn't got yet from one made on another computer.
    skipRefusedSettingsWrite(
      () => settings.setLocalToolPermissionForMachine(machineId, inForce),
      'listed-local-tool-permission',
    );
    if (!isSuperseded?.()) await pushLocalToolPermission(deps, { scope, machineId, permission: inForce });
    return inForce;
  }

  /**
   * Every resync adopts what the account's list says of this computer, so a choice counts as saved only once it
   * stands there too. A stricter one holds here meanwhile, also when the list can't be reached.
   */
  async function setOwnPermission(account: FencedAccount, permission: LocalToolPermission) {
    account.requireHere();
    const isSuperseded = ownChoices.supersede();
    if (resolveTambLocalToolPermission(permission, settings.getLocalToolPermissionChoice()) === permission)
      settings.setLocalToolPermission(permission);
    await saveOwnPermission(account, permission, isSuperseded);
    return settings.getLocalToolPermission();
  }

  async function saveOwnPermission(
    account: FencedAccount,
    permission: LocalToolPermission,
    isSuperseded: IsStale,
  ) {
    const roster = account.scope === undefined ? null : await machines.getMachines();
    invariant(!account.hasLeft(), 'The active account changed before the permission update completed.');
    if (isSuperseded()) return;
    const listed = roster?.machines.find(({ isCurrent }) => isCurrent);
    if (listed) await setListedPermission(account, listed.machineId, permission, isSuperseded);
    else {
      settings.setLocalToolPermission(permission);
      await pushLocalToolPermission(deps, { scope: deps.boxAccountScope() ?? account.scope, permission });
    }
  }

  return {
    getLocalToolPermission: async () => settings.getLocalToolPermission(),
    async setLocalToolPermission({ permission, machineId }) {
      const account = fenceAccount(settings);
      const isOwn = machineId === undefined || machineId === (await deps.getMachineId());
      return isOwn
        ? setOwnPermission(account, permission)
        : setListedPermission(account, machineId, permission);
    },

    getWebauthnProxyEnabled: async () => settings.getWebauthnProxyEnabled(),
    async setWebauthnProxyEnabled({ enabled }) {
      const refusal = skipRefusedSettingsWrite(
        () => settings.setWebauthnProxyEnabled(enabled),
        'webauthn-proxy-enabled',
      );
      if (refusal) throw refusal;
      deps.emitWebauthnProxyChanged(settings.getWebauthnProxyEnabled());
      await confirmedFieldPush({
        field: 'webauthnProxyEnabled',
        readCurrent: () => ({ webauthnProxyEnabled: settings.getWebauthnProxyEnabled() }),
        sync: syncHostSettingsToBox,
        // Once the user has signed out, there is no box to tell.
        isCurrent: () => settings.getActiveAccountScope() !== undefined,
        wait,
        ...reportsOf('webauthn-retry'),
      });
      return settings.getWebauthnProxyEnabled();
    },

    getCurrentMachineMessagesEnabled: async () => deps.hasMessages && settings.getMessagesEnabled(),
    async updateCurrentMachineMessagesEnabled(change) {
      if (!deps.hasMessages)
        throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: 'Messages needs a Mac.' });
      const { scope, hasLeft } = fenceAccount(settings);
      invariant(scope !== undefined, 'Messages setting update requires sign-in.');
      const messagesEnabled = await machines.updateCurrentMachineMessagesEnabled({
        ...change,
        expectedAccountScope: scope,
      });
      invariant(!hasLeft(), 'The active account changed before the Messages setting update completed.');
      settings.setMessagesEnabled(messagesEnabled);
      const isNewest = deps.claimMessagesEnabledMirror();
      const isCurrent = () => isNewest() && !hasLeft();
      await confirmedFieldPush({
        field: 'messagesEnabled',
        readCurrent: () => ({ messagesEnabled }),
        sync: (patch) => syncHostSettingsToBox(patch, { expectedAccountScope: scope, isCurrent }),
        isCurrent,
        wait,
        ...reportsOf('messages-retry'),
      });
      return messagesEnabled;
    },
  } satisfies Partial<MainEdgeHandlers>;
}
