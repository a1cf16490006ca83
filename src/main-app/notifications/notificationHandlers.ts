import type { System } from '../../desktop-runtime/contract/system.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { messages } from './messages.ts';
import { createPermissionPrompt } from './permissionPrompt.ts';
import type { PermissionReading } from './permissionReading.ts';

export interface NotificationHandlerDeps {
  core: Pick<HostCore, 'runtime' | 'clock' | 'settings' | 'texts'>;
  notices: System['notice'];
  readPermission(): Promise<PermissionReading>;
  /** The user has changed their preferences, or answered the system's question. */
  onChanged(): void;
}

/** Whether and how the user hears of their Bots while they look elsewhere. */
export function notificationHandlers({ core, notices, readPermission, onChanged }: NotificationHandlerDeps) {
  const { runtime, clock, settings, texts } = core;
  const prompt = createPermissionPrompt({
    platform: runtime.facts.platform,
    read: readPermission,
    showProbe() {
      if (!notices.isSupported()) return false;
      const text = { title: texts.say(messages.notificationsOn), body: texts.say(messages.botsTellYou) };
      return attemptSync(() => notices.make({ ...text, silent: true, urgency: 'normal' }).show()).ok;
    },
    openUrl: runtime.system.openUrl,
    clock,
  });
  return {
    getDesktopNotificationPreferences: async () => settings.getDesktopNotificationPreferences(),
    async setDesktopNotificationPreferences({ preferences }) {
      settings.setDesktopNotificationPreferences(preferences);
      onChanged();
      return settings.getDesktopNotificationPreferences();
    },
    getDesktopNotificationPermission: prompt.get,
    requestDesktopNotificationPermission: () => prompt.request().finally(onChanged),
    openDesktopNotificationSettings: prompt.openSettings,
  } satisfies Partial<MainEdgeHandlers>;
}
