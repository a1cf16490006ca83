import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, choice, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

/** `needs_permission`: asking the system can still grant it. `denied`: only its settings can. */
export type DeviceToolPermissionState = 'ready' | 'needs_permission' | 'denied' | 'unavailable';

const toolId = nonEmptyText;

export type MessagesGrant = 'automation' | 'fullDiskAccess' | 'contacts';

type GrantState = 'granted' | 'denied' | 'not-asked';

interface MessagesPermissions {
  fullDiskAccess: boolean;
  automation: GrantState;
  contacts: GrantState;
}

export interface ComputerUseGrants {
  accessibility: boolean;
  screenRecording: boolean;
  macAccount: 'admin' | 'standard' | 'unknown';
}

/** Somebody whom Bots may text without asking. */
interface AllowedRecipient {
  recipient: string;
  recipientName?: string;
  grantedAtMs: number;
}

export interface MessagesCapabilities {
  read: boolean;
  send: boolean;
}

/** What the system lets Bots do on this computer, and which of it the user wants. */
export const devicePermissionMethods = {
  readDeviceToolPermission: rpcMethod<DeviceToolPermissionState>().args({ toolId, wake: rpcOptional(flag) }),
  requestDeviceToolPermission: rpcMethod<DeviceToolPermissionState>().args({ toolId }),
  openDeviceToolPermissionSettings: rpcMethod().args({ toolId }),

  readComputerUsePermissions: rpcMethod<ComputerUseGrants>().noArgs,
  openComputerUsePermissionSettings: rpcMethod().noArgs,
  /** The apps that Bots may use without asking. */
  listComputerUseAllowedApps: rpcMethod<{ bundleId: string; name?: string }[]>().noArgs,
  revokeComputerUseAllowedApp: rpcMethod<{ bundleId: string; name?: string }[]>().args({
    bundleId: nonEmptyText,
  }),

  // Messages and Mail
  checkMessagesPermissions: rpcMethod<MessagesPermissions>().args({
    prompt: rpcOptional(choice('automation', 'fullDiskAccess', 'contacts')),
  }),
  getCurrentMachineMessagesEnabled: rpcMethod<boolean>().noArgs,
  updateCurrentMachineMessagesEnabled: rpcMethod<boolean>().args({ messagesEnabled: flag }),
  getMessagesCapabilities: rpcMethod<MessagesCapabilities>().noArgs,
  setMessagesCapabilities: rpcMethod<MessagesCapabilities>().args({ read: flag, send: flag }),
  retryMessagesPermissionCard: rpcMethod<{ woken: boolean }>().args({
    agentId,
    entryId: nonEmptyText,
    tryAgain: flag,
  }),
  listMessagesAllowedRecipients: rpcMethod<AllowedRecipient[]>().noArgs,
  revokeMessagesAllowedRecipient: rpcMethod<AllowedRecipient[]>().args({ recipient: nonEmptyText }),
  getMacMailSendEnabled: rpcMethod<boolean>().noArgs,
  setMacMailSendEnabled: rpcMethod<boolean>().args({ enabled: flag }),

  readObsidianVault: rpcMethod<{ path: string } | null>().noArgs,
  chooseObsidianVault: rpcMethod<{ path: string } | null>().noArgs,
  clearObsidianVault: rpcMethod().noArgs,
};
