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
import type { SettingsFile } from './settingsFile.ts';

export interface MessagesCapabilities {
  read: boolean;
  send: boolean;
}

/** What Bots may do with this computer, and which of the user's other computers they may use. */
export const deviceAccess = ({ read, set, update }: SettingsFile) => {
  const setLocalToolPermissionsForMachines = (permissions: Readonly<Record<string, LocalToolPermission>>) => {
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
      { mayReplaceUnreadable: named.every(([, permission]) => permission === 'never') },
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
        { mayReplaceUnreadable: mode === 'always_off' },
      ),

    getLocalToolPermissionChoice: () => read().localToolPermission ?? TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
    getLocalToolPermission(): LocalToolPermission {
      const { localToolPermission = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION, localToolPermissionCeiling } = read();
      return resolveTambLocalToolPermission(localToolPermission, localToolPermissionCeiling);
    },
    setLocalToolPermission: (localToolPermission: LocalToolPermission) =>
      set({ localToolPermission }, { mayReplaceUnreadable: localToolPermission === 'never' }),
    getLocalToolPermissionCeiling: () => read().localToolPermissionCeiling,
    setLocalToolPermissionCeiling: (ceiling?: LocalToolPermission) =>
      set(
        { localToolPermissionCeiling: ceiling },
        { mayReplaceUnreadable: resolveTambLocalToolPermission('always', ceiling) !== 'always' },
      ),

    getLocalToolPermissionByMachineId: () => read().localToolPermissionByMachineId ?? {},
    getLocalToolPermissionForMachine(machineId: string): LocalToolPermission | undefined {
      const { localToolPermissionByMachineId = {}, localToolPermissionCeiling } = read();
      const permission = new Map(Object.entries(localToolPermissionByMachineId)).get(machineId);
      return permission && resolveTambLocalToolPermission(permission, localToolPermissionCeiling);
    },
    setLocalToolPermissionsForMachines,
    setLocalToolPermissionForMachine: (machineId: string, permission: LocalToolPermission) =>
      setLocalToolPermissionsForMachines({ [machineId]: permission }),
  };
};
