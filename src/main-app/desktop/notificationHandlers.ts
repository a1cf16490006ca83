import { attemptSync } from '../../foundation/attemptSync.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { messages } from './notifications/messages.ts';
import { createPermissionPrompt } from './notifications/permissionPrompt.ts';
import { createPermissionReader } from './notifications/permissionReading.ts';

/** Whether and how the user hears of their Bots while they look elsewhere. */
export function notificationHandlers({ runtime, clock, settings, texts }: HostCore) {
  const { facts, system } = runtime;
  const { platform } = facts;
  const prompt = createPermissionPrompt({
    platform,
    read: createPermissionReader({ platform, settings: null }),
    showProbe() {
      if (!system.notice.isSupported()) return false;
      const notice = () =>
        system.notice
          .make({
            title: texts.say(messages.notificationsOn),
            body: texts.say(messages.botsTellYou),
            silent: true,
            urgency: 'normal',
          })
          .show();
      return attemptSync(notice).ok;
    },
    openUrl: system.openUrl,
    clock,
  });
  return {
    getDesktopNotificationPreferences: async () => settings.getDesktopNotificationPreferences(),
    async setDesktopNotificationPreferences({ preferences }) {
      settings.setDesktopNotificationPreferences(preferences);
      return settings.getDesktopNotificationPreferences();
    },
    getDesktopNotificationPermission: prompt.get,
    requestDesktopNotificationPermission: prompt.request,
    openDesktopNotificationSettings: prompt.openSettings,
  } satisfies Partial<MainEdgeHandlers>;
}
