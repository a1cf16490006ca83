import {
  createDeviceToolsClient,
  createLocationClient,
  createMailAccessibilityClient,
  DEVICE_PERMISSIONS,
  type DeviceCallOptions,
  type DevicePermission,
  type DevicePermissionState,
} from '../../../foundation/mac-helper/deviceClients.ts';
import type { MessagesCapabilities } from '../../../contracts/host/methods/devicePermissions.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { type HelperAccess, openPrivacySettings, type PrivacyPane } from './helperAccess.ts';
import { messagesHelperOf } from './messagesPermissions.ts';

const PANES: Record<DevicePermission, PrivacyPane> = {
  calendar: 'Calendars',
  reminders: 'Reminders',
  contacts: 'Contacts',
  notes: 'Automation',
  mail: 'Automation',
};

interface SystemPermission {
  pane: PrivacyPane;
  status(options?: DeviceCallOptions): Promise<DevicePermissionState>;
  request(): Promise<DevicePermissionState>;
}

const MESSAGES_STATES = { granted: 'ready', denied: 'denied', 'not-asked': 'needs_permission' } as const;

/** The permission that each use of Messages takes. */
function messagesPermissionsOf(access: HelperAccess): Record<keyof MessagesCapabilities, SystemPermission> {
  const helper = messagesHelperOf(access);
  // macOS has no prompt for it.
  const readDiskAccess = async () =>
    (await helper.checkPermissions()).fullDiskAccess ? ('ready' as const) : ('denied' as const);
  return {
    read: { pane: 'AllFiles', status: readDiskAccess, request: readDiskAccess },
    send: {
      pane: 'Automation',
      status: async () => MESSAGES_STATES[(await helper.checkPermissions()).automation],
      request: async () => MESSAGES_STATES[(await helper.checkPermissions('automation')).automation],
    },
  };
}

/** What macOS lets the helper do with the user's apps. */
export function deviceToolPermissionHandlers(
  access: HelperAccess,
  settings: { getMessagesCapabilities(): MessagesCapabilities },
) {
  const deviceTools = createDeviceToolsClient(access);
  const location = createLocationClient(access);
  const mailAccessibility = createMailAccessibilityClient(access);
  const messages = messagesPermissionsOf(access);

  /** In the order in which they are asked for. A tool's id names its app. */
  function permissionsOf(toolId: string): SystemPermission[] {
    const words = toolId.split(/[^a-z]+/);
    if (words.includes('location') && access.isHelperPresent())
      return [{ pane: 'LocationServices', status: location.status, request: location.requestPermission }];
    if (words.includes('messages') && access.isHelperPresent()) {
      const { read, send } = settings.getMessagesCapabilities();
      const isOff = !read && !send;
      return [...(read || isOff ? [messages.read] : []), ...(send || isOff ? [messages.send] : [])];
    }
    const app = DEVICE_PERMISSIONS.find((name) => words.includes(name));
    if (!app || !access.isHelperPresent()) return [];
    const ofApp: SystemPermission = {
      pane: PANES[app],
      status: (options) => deviceTools.status(app, { ...options, retryAcrossIdleExit: true }),
      request: () => deviceTools.requestPermission(app),
    };
    return app === 'mail' && words.includes('send')
      ? [ofApp, { pane: 'Accessibility', ...mailAccessibility }]
      : [ofApp];
  }

  /** The first permission that isn't given, or else the last. */
  async function firstMissing(
    toolId: string,
    ask: (permission: SystemPermission) => Promise<DevicePermissionState>,
  ) {
    let found: { state: DevicePermissionState; pane?: PrivacyPane } = { state: 'unavailable' };
    for (const permission of permissionsOf(toolId)) {
      found = { state: await ask(permission), pane: permission.pane };
      if (found.state !== 'ready') break;
    }
    return found;
  }

  return {
    readDeviceToolPermission: async ({ toolId, wake }) =>
      (await firstMissing(toolId, ({ status }) => status({ launch: wake }))).state,
    requestDeviceToolPermission: async ({ toolId }) =>
      (await firstMissing(toolId, ({ request }) => request())).state,
    async openDeviceToolPermissionSettings({ toolId }) {
      const { pane } = await firstMissing(toolId, ({ status }) => status().catch(() => 'denied'));
      if (pane) await openPrivacySettings(access, pane);
    },
  } satisfies Partial<MainEdgeHandlers>;
}
