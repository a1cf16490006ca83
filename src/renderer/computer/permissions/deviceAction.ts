import type { DeviceToolPermissionState } from '../../../contracts/host/methods/devicePermissions.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

export type DeviceCommand = 'request' | 'open-settings';

export interface DeviceAction {
  command: DeviceCommand | null;
  label: MessageId;
  note: 'waiting' | 'settings-hint' | 'unavailable' | null;
}

const ACTIONS: Record<DeviceToolPermissionState, DeviceAction> = {
  ready: { command: null, label: text.allowed, note: null },
  needs_permission: { command: 'request', label: text.allow, note: null },
  denied: { command: 'open-settings', label: text.openSettings, note: 'settings-hint' },
  unavailable: { command: null, label: text.notAvailable, note: 'unavailable' },
};

/** The one thing that a permission's row offers. */
export const deviceActionOf = (state: DeviceToolPermissionState | undefined): DeviceAction =>
  state ? ACTIONS[state] : { command: null, label: text.allow, note: 'waiting' };

export const deviceCommandFailureText: Record<DeviceCommand, MessageId> = {
  request: text.requestFailed,
  'open-settings': text.settingsFailed,
};
