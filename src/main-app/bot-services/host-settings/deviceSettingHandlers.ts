import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type LocalToolPermission,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../../foundation/model/settings/localToolPermission.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/refusedWrites.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import type { AccountMachines } from '../../accounts/accountMachines.ts';
import type { MessagesMirror } from '../../accounts/messagesMirror.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { confirmedFieldPush, reportsOf } from './confirmedFieldPush.ts';
import { type PermissionPushDeps, pushLocalToolPermission } from './pushLocalToolPermission.ts';

export interface DeviceSettingHandlerDeps
  extends PermissionPushDeps,
    Pick<MessagesMirror, 'claimMessagesEnabledMirror'> {
  settings: DesktopSettingsStore;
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
  const activeScope = settings.getActiveAccountScope;
  // A slow "always" must overtake a later "never" neither here nor in the list.
  const ownChoices = createStaleGuard();
  const ownSaves = createTaskQueue();

  async function setListedPermission(
    scope: AccountScope | undefined,
    machineId: string,
    permission: LocalToolPermission,
    isSuperseded?: IsStale,
  ) {
    invariant(scope !== undefined, 'Machine permission update requires sign-in.');
    const { localToolPermission: inForce = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION } =
      await machines.updateMachineLocalToolPermission({
        machineId,
        localToolPermission: permission,
        expectedAccountScope: scope,
      });
    invariant(activeScope() === scope, 'The active account changed before the permission update completed.');
    if (!isSuperseded?.()) await pushLocalToolPermission(deps, { scope, machineId, permission: inForce });
    return inForce;
  }

  /**
   * Every resync adopts what the account's list says of this computer, so a choice counts as saved only once it
   * stands there too. A stricter one holds here meanwhile, also when the list can't be reached.
   */
  async function setOwnPermission(permission: LocalToolPermission) {
    const scope = activeScope();
    const isSuperseded = ownChoices.supersede();
    if (resolveTambLocalToolPermission(permission, settings.getLocalToolPermissionChoice()) === permission)
      settings.setLocalToolPermission(permission);
    await ownSaves.run(() => saveOwnPermission(scope, permission, isSuperseded));
    return settings.getLocalToolPermission();
  }

  async function saveOwnPermission(
    scope: AccountScope | undefined,
    permission: LocalToolPermission,
    isSuperseded: IsStale,
  ) {
    const roster = scope === undefined ? null : await machines.getMachines();
    invariant(activeScope() === scope, 'The active account changed before the permission update completed.');
    if (isSuperseded()) return;
    const listed = roster?.machines.find(({ isCurrent }) => isCurrent);
    if (listed) await setListedPermission(scope, listed.machineId, permission, isSuperseded);
    else {
      settings.setLocalToolPermission(permission);
      await pushLocalToolPermission(deps, { scope: deps.boxAccountScope() ?? scope, permission });
    }
  }

  return {
    getLocalToolPermission: async () => settings.getLocalToolPermission(),
    setLocalToolPermission: ({ permission, machineId }) =>
      machineId === undefined
        ? setOwnPermission(permission)
        : setListedPermission(activeScope(), machineId, permission),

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
        // Nobody has a box while signed out.
        isCurrent: () => activeScope() !== undefined,
        wait,
        ...reportsOf('webauthn-retry'),
      });
      return settings.getWebauthnProxyEnabled();
    },

    getCurrentMachineMessagesEnabled: async () => deps.hasMessages && settings.getMessagesEnabled(),
    async updateCurrentMachineMessagesEnabled(change) {
      if (!deps.hasMessages)
        throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: 'Messages needs a Mac.' });
      const scope = activeScope();
      invariant(scope !== undefined, 'Messages setting update requires sign-in.');
      const messagesEnabled = await machines.updateCurrentMachineMessagesEnabled({
        ...change,
        expectedAccountScope: scope,
      });
      invariant(
        activeScope() === scope,
        'The active account changed before the Messages setting update completed.',
      );
      settings.setMessagesEnabled(messagesEnabled);
      const isNewest = deps.claimMessagesEnabledMirror();
      const isCurrent = () => isNewest() && activeScope() === scope;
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
