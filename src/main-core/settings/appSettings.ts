import { attemptSync } from '../../foundation/attemptSync.ts';
import { isLocalePreference, type LocalePreference } from '../../foundation/model/settings/locales.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import { isTimeZone } from '../../foundation/validate/timeZone.ts';
import type { NotificationPreferences, ThemePreference } from '../../contracts/host/desktopSettings.ts';
import { isTambUpdateTrack, type UpdateTrack } from '../../contracts/host/updateStatus.ts';
import type { SettingsFile } from './settingsFile.ts';

const allNotifications: NotificationPreferences = { isEnabled: true, isSoundEnabled: true };

/** The system's own notices are in charge; what an earlier build kept here is turned off. */
const noNotifications = { isEnabled: false };

/** How the app looks and behaves on this computer, whoever is signed in. */
export const appSettings = ({ read, set, update, isUnreadable, logRefusal }: SettingsFile) => ({
  getThemePreference: (): ThemePreference => read().themePreference ?? 'system',
  setThemePreference: (themePreference: ThemePreference) => set({ themePreference }),

  getLanguagePreference(): LocalePreference {
    const { languagePreference } = read();
    return isLocalePreference(languagePreference) ? languagePreference : 'system';
  },
  setLanguagePreference: (languagePreference: LocalePreference) => set({ languagePreference }),

  getAutoUpdateWhenIdle: () => read().autoUpdateWhenIdle,
  setAutoUpdateWhenIdle: (autoUpdateWhenIdle: boolean) => set({ autoUpdateWhenIdle }),

  getUpdateTrackOverride(): UpdateTrack | null {
    const stored = read().updateTrackOverride;
    const track = stored?.trim().toLowerCase();
    if (!isTambUpdateTrack(track)) return null;
    if (track !== stored) attemptSync(() => set({ updateTrackOverride: track }));
    return track;
  },
  setUpdateTrackOverride: (track?: UpdateTrack | null) => set({ updateTrackOverride: track ?? undefined }),

  getHardwareAccelerationEnabled: () => read().hardwareAccelerationEnabled,
  setHardwareAccelerationEnabled: (hardwareAccelerationEnabled: boolean) =>
    set({ hardwareAccelerationEnabled }),

  getSpellCheckEnabled: () => read().isSpellCheckEnabled ?? true,
  setSpellCheckEnabled: (isSpellCheckEnabled: boolean) => set({ isSpellCheckEnabled }),

  /** Null while the user has chosen nothing, so that the caller's default counts. */
  getBotColorInChatEnabled(): boolean | null {
    const { botColorInChatPreference, botColorInChatEnabled } = read();
    return botColorInChatPreference ?? (botColorInChatEnabled || null);
  },
  setBotColorInChatEnabled: (isOn: boolean) =>
    set({ botColorInChatEnabled: isOn, botColorInChatPreference: isOn }),

  getDesktopNotificationPreferences: () => read().desktopNotificationPreferences ?? allNotifications,
  setDesktopNotificationPreferences: (desktopNotificationPreferences: NotificationPreferences) =>
    set({ desktopNotificationPreferences }),

  getNotificationConfig() {
    if (isUnreadable()) logRefusal('notification-config-seed');
    else
      update((settings) =>
        areJsonValuesEqual(settings.notifications, noNotifications)
          ? null
          : { ...settings, notifications: noNotifications },
      );
    return noNotifications;
  },
  setNotificationConfig: () => set({ notifications: noNotifications }),

  getDetectedUserTimeZone: () => read().userTimeZone,
  getUserTimeZoneOverride: () => read().userTimeZoneOverride,
  getUserTimeZone() {
    const { userTimeZoneOverride, userTimeZone } = read();
    return userTimeZoneOverride ?? userTimeZone;
  },
  setUserTimeZone: (timeZone?: string | null) => set({ userTimeZone: timeZoneOf(timeZone) }),
  setUserTimeZoneOverride: (timeZone?: string | null) => set({ userTimeZoneOverride: timeZoneOf(timeZone) }),
  getUserTimeZoneOverrideInBox: () => read().userTimeZoneOverrideInBox,
  setUserTimeZoneOverrideInBox: (timeZone: string) => set({ userTimeZoneOverrideInBox: timeZone }),
});

function timeZoneOf(text: string | null | undefined): string | undefined {
  const timeZone = text?.trim() ?? '';
  return isTimeZone(timeZone) ? timeZone : undefined;
}
