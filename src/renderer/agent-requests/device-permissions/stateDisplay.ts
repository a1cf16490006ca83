import type { DeviceToolPermissionState } from '../../../contracts/host/methods/devicePermissions.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

/** What a tool words in its own way. */
export type DeviceToolCopy = Partial<
  Record<'grantedText' | 'enableButton' | 'settingsButton' | 'settingsBody' | 'unavailableText', MessageId>
>;

export type StateDisplay =
  | { kind: 'status'; label: MessageId }
  | { kind: 'button'; label: MessageId; does: 'request' | 'openSettings'; hint?: MessageId };

export function deviceToolStateDisplay(
  copy: DeviceToolCopy,
  state: DeviceToolPermissionState | undefined,
): StateDisplay {
  switch (state) {
    case undefined:
      return { kind: 'status', label: text.checking };
    case 'ready':
      return { kind: 'status', label: copy.grantedText ?? text.permissionGiven };
    case 'needs_permission':
      return { kind: 'button', label: copy.enableButton ?? text.allow, does: 'request' };
    case 'denied':
      return {
        kind: 'button',
        label: copy.settingsButton ?? text.openSettings,
        does: 'openSettings',
        hint: copy.settingsBody,
      };
    case 'unavailable':
      return { kind: 'status', label: copy.unavailableText ?? text.notAvailable };
  }
}
