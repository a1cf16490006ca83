import type { NotificationPreferences } from '../../../contracts/host/desktopSettings.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import type { DesktopWindowStore } from './desktopWindow.ts';

export function createNotificationPreferencesStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, write, dispose } = createHostResource(deps, {
    domain: 'notification_preferences',
    operation: 'getDesktopNotificationPreferences',
    read: () => desktop.getDesktopNotificationPreferences(),
  });
  const set = (preferences: NotificationPreferences) =>
    write(() => desktop.setDesktopNotificationPreferences({ preferences }));
  return { snapshots, load, refresh, set, dispose };
}

export function createNotificationPermissionStore(
  deps: HostReadDeps,
  desktopWindow: Pick<DesktopWindowStore, 'subscribeWindowFocus'>,
) {
  const { desktop } = deps;
  const permission = createHostResource(deps, {
    domain: 'notification_permission',
    operation: 'getDesktopNotificationPermission',
    read: () => desktop.getDesktopNotificationPermission(),
  });
  let stopWatching: Stop | undefined;
  return {
    snapshots: permission.snapshots,
    load() {
      // The user changes it in the system's settings, and then comes back.
      stopWatching ??= desktopWindow.subscribeWindowFocus(() => void permission.refresh());
      return permission.load();
    },
    refresh: permission.refresh,
    request: () => permission.write(() => desktop.requestDesktopNotificationPermission()),
    openSettings: () => desktop.openDesktopNotificationSettings(),
    dispose() {
      stopWatching?.();
      permission.dispose();
    },
  };
}
