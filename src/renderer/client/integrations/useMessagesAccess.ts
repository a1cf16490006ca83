import { use, useMemo } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useAction } from '../actions/useAction.ts';
import { combineReads } from '../reads/combineReads.ts';
import { useStoreRead } from '../reads/useStoreRead.ts';
import { ShellActionsContext } from '../shellActions.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { effectiveCapabilitiesOf } from './messagesAccess.ts';

const useRead = <T>(
  name: keyof typeof text,
  read: { snapshots: CellView<ReadState<T>>; refresh(): unknown },
) =>
  useStoreRead(
    useMemo(() => ({ name: `messages-access.${name}`, copy: text[name] }), [name]),
    read.snapshots,
    read.refresh,
  );

export function useMessagesCapabilities() {
  const { messagesAccess: store } = useClient();
  const set = useAction(store.setCapabilities);
  const turnOn = useAction(store.turnOnCapability);
  return {
    capabilities: combineReads(
      useRead('enablement', store.enablement),
      useRead('capabilities', store.capabilities),
      effectiveCapabilitiesOf,
    ),
    setCapabilities: set.dispatch,
    turnOn: turnOn.dispatch,
    isSetPending: set.isPending || turnOn.isPending,
    isEnablementWritePending: useStore(store.isEnablementWritePending),
    setFailure: set.failure ?? turnOn.failure,
  };
}

export function useMessagesSendStanding() {
  const { messagesAccess: store } = useClient();
  const set = useAction(store.setSendStanding);
  return {
    sendStanding: useRead('sendStanding', store.sendStanding),
    setSendStanding: set.dispatch,
    isSetPending: set.isPending,
    setFailure: set.failure,
  };
}

export function useMacMailSendEnabled() {
  const { macMailSendEnabled: read, setMacMailSendEnabled } = useClient().messagesAccess;
  const set = useAction(setMacMailSendEnabled);
  return {
    enabled: useRead('macMailSendEnabled', read),
    load: read.load,
    setEnabled: set.dispatch,
    isSetPending: set.isPending,
    setFailure: set.failure,
  };
}

export function useMessagesAccessStatus() {
  const { enablement, capabilities, permissions } = useClient().messagesAccess;
  const states = [
    useStore(enablement.snapshots),
    useStore(capabilities.snapshots),
    useStore(permissions.snapshots),
  ] as const;
  const [isOn, stored] = [shownValue(states[0]), shownValue(states[1])];
  return {
    capabilities: isOn === undefined || !stored ? undefined : effectiveCapabilitiesOf(isOn, stored),
    permissions: shownValue(states[2]),
    hasFailed: states.some(({ status }) => status === 'failed'),
    retry: () => void Promise.all([enablement, capabilities, permissions].map((read) => read.refresh())),
  };
}

/** Undefined until all of it is known. */
export function useMessagesAccessSnapshot() {
  const { capabilities, permissions } = useMessagesAccessStatus();
  return capabilities && permissions && { capabilities, permissions };
}

export function useMessagesAllowedRecipients() {
  const { messagesAccess: store } = useClient();
  const revoke = useAction(store.revokeAllowedRecipient);
  return {
    recipients: useRead('allowedRecipients', store.allowedRecipients),
    revoke: revoke.dispatch,
    isRevokePending: revoke.isPending,
    revokeFailure: revoke.failure,
  };
}

export function useMessagesPermissionGrants() {
  const { messagesAccess: store } = useClient();
  return {
    permissions: useRead('permissions', store.permissions),
    grants: {
      automation: useAction(store.grantAutomation),
      fullDiskAccess: useAction(store.grantFullDiskAccess),
      contacts: useAction(store.grantContacts),
    },
  };
}

export function useMessagesAccessLoaders() {
  const openSettings = use(ShellActionsContext)?.openSettings;
  const { enablement, capabilities, permissions, sendStanding, allowedRecipients } =
    useClient().messagesAccess;
  return {
    loadEnablement: enablement.load,
    loadCapabilities: capabilities.load,
    loadPermissions: permissions.load,
    loadSendStanding: sendStanding.load,
    loadAllowedRecipients: allowedRecipients.load,
    /** Shows where all this is turned on. Null in a window that can't. */
    openHelper: openSettings ? () => openSettings({ pane: 'computers', anchor: 'messages' }) : null,
  };
}

/** All that a screen loads before it can say whether this Mac is ready. */
export function useMessagesAccessBootstrap() {
  const {
    machines,
    desktop,
    messagesAccess: { enablement, capabilities, permissions },
  } = useClient();
  return {
    loadMachines: machines.load,
    loadEnablement: enablement.load,
    retryEnablement: enablement.heal,
    loadCapabilities: capabilities.load,
    retryCapabilities: capabilities.heal,
    loadPermissions: permissions.load,
    retryPermissions: permissions.heal,
    loadMessagesAppIcon: desktop.getMessagesAppIcon,
  };
}
