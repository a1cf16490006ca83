import {
  type LocalEgressMode,
  localEgressModeOf,
  storedLocalEgressMode,
} from '../../foundation/model/settings/localEgressMode.ts';
import {
  type LocalToolPermission,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../foundation/model/settings/localToolPermission.ts';
import type { SettingsFile, UpdateOptions } from './settingsFile.ts';

export interface MessagesCapabilities {
  read: boolean;
  send: boolean;
}

/** Where a permission comes from: adopted ones are in the account's list, which is read again at each start. */
export interface PermissionSource {
  isAdopted?: boolean;
}

const unreadableRuleOf = (isStrictest: boolean, { isAdopted = false }: PermissionSource): UpdateOptions =>
  isAdopted ? { held: 'meanwhile' } : { mayReplaceUnreadable: isStrictest };

/** What Bots may do with this computer, and which of the user's other computers they may use. */
export const deviceAccess = ({ read, set, update }: SettingsFile) => {
  const setLocalToolPermissionsForMachines = (
    permissions: Readonly<Record<string, LocalToolPermission>>,
    source: PermissionSource = {},
  ) => {
    const named = Object.entries(permissions).filter(([machineId]) => machineId !== '');
    if (named.length === 0) return;
    update(
      (settings) => ({
        ...settings,
        localToolPermissionByMachineId: {
          ...settings.localToolPermissionByMachineId,
          ...Object.fromEntries(named),
        },
      }),
      unreadableRuleOf(
        named.every(([, permission]) => permission === 'never'),
        source,
      ),
    );
  };

  return {
    getWebauthnProxyEnabled: () => read().webauthnProxyEnabled,
    setWebauthnProxyEnabled: (webauthnProxyEnabled: boolean) =>
      set({ webauthnProxyEnabled }, { mayReplaceUnreadable: !webauthnProxyEnabled }),

    getMessagesEnabled: () => read().messagesEnabled,
    setMessagesEnabled: (messagesEnabled: boolean) =>
      set({ messagesEnabled }, { mayReplaceUnreadable: !messagesEnabled }),
    getMessagesCapabilities(): MessagesCapabilities {
      const { messagesReadEnabled, messagesSendEnabled } = read();
      return { read: messagesReadEnabled, send: messagesSendEnabled };
    },
    setMessagesCapabilities: ({ read: mayRead, send: maySend }: MessagesCapabilities) =>
      set(
        { messagesReadEnabled: mayRead, messagesSendEnabled: maySend },
        { mayReplaceUnreadable: !mayRead || !maySend },
      ),

    getMacMailSendEnabled: () => read().macMailSendEnabled,
    setMacMailSendEnabled: (macMailSendEnabled: boolean) =>
      set({ macMailSendEnabled }, { mayReplaceUnreadable: !macMailSendEnabled }),

    getEgressTunnelEnabled: () => read().egressTunnelEnabled,
    /** Absent while the user has chosen nothing. */
    getEgressTunnelPreference(): boolean | undefined {
      const { egressTunnelPreference, egressTunnelEnabled } = read();
      return egressTunnelPreference ?? (egressTunnelEnabled || undefined);
    },
    setEgressTunnelEnabled: (isOn: boolean) =>
      set({ egressTunnelEnabled: isOn, egressTunnelPreference: isOn }, { mayReplaceUnreadable: !isOn }),
    getEgressTunnelCommittedBoxUrls: () => read().egressTunnelCommittedBoxUrls ?? [],
    setEgressTunnelCommittedBoxUrls: (urls: readonly string[]) =>
      set({ egressTunnelCommittedBoxUrls: urls.length > 0 ? [...urls] : undefined }),

    getLocalEgressMode: () => localEgressModeOf(read()),
    setLocalEgressMode: (mode?: LocalEgressMode) =>
      set(
        { localEgressMode: undefined, localEgressAllowed: undefined, ...storedLocalEgressMode(mode) },
        { held: 'meanwhile' },
      ),

    getLocalToolPermissionChoice: () => read().localToolPermission ?? TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
    getLocalToolPermission(): LocalToolPermission {
      const { localToolPermission = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION, localToolPermissionCeiling } = read();
      return resolveTambLocalToolPermission(localToolPermission, localToolPermissionCeiling);
    },
    setLocalToolPermission: (localToolPermission: LocalToolPermission, source: PermissionSource = {}) =>
      set({ localToolPermission }, unreadableRuleOf(localToolPermission === 'never', source)),
    getLocalToolPermissionCeiling: () => read().localToolPermissionCeiling,
    setLocalToolPermissionCeiling: (ceiling?: LocalToolPermission) =>
      set({ localToolPermissionCeiling: ceiling }, { held: 'meanwhile' }),

    getLocalToolPermissionByMachineId: () => read().localToolPermissionByMachineId ?? {},
    getLocalToolPermissionForMachine(machineId: string): LocalToolPermission | undefined {
      const { localToolPermissionByMachineId = {}, localToolPermissionCeiling } = read();
      const permission = new Map(Object.entries(localToolPermissionByMachineId)).get(machineId);
      return permission && resolveTambLocalToolPermission(permission, localToolPermissionCeiling);
    },
    setLocalToolPermissionsForMachines,
    setLocalToolPermissionForMachine: (
      machineId: string,
      permission: LocalToolPermission,
      source?: PermissionSource,
    ) => setLocalToolPermissionsForMachines({ [machineId]: permission }, source),
  };
};
