import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';
import type { AccountMachines } from '../../accounts/accountMachines.ts';
import type { MessagesMirror } from '../../accounts/messagesMirror.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import {
  type CommandPermissionDeps,
  commandPermissionHandlers,
} from '../../local-tools/commandPermission.ts';
import { confirmedFieldPush, reportsOf } from './confirmedFieldPush.ts';

export interface DeviceSettingHandlerDeps
  extends CommandPermissionDeps,
    Pick<MessagesMirror, 'claimMessagesEnabledMirror'> {
  machines: CommandPermissionDeps['machines'] & Pick<AccountMachines, 'updateCurrentMachineMessagesEnabled'>;
  syncHostSettingsToBox: HostSettingsSync['push'];
  emitWebauthnProxyChanged(isEnabled: boolean): void;
  hasMessages: boolean;
}

/** What Bots may do with this computer. Each choice holds here first, and then goes to the box. */
export function deviceSettingHandlers(deps: DeviceSettingHandlerDeps) {
  const { settings, machines, syncHostSettingsToBox, wait } = deps;
  return {
    ...commandPermissionHandlers(deps),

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
