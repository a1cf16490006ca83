import { isLocalePreference } from '../../foundation/model/settings/locales.ts';
import { choice, flag, text } from '../../foundation/validate/namedValidators.ts';
import { payloadMatching, payloadNamed } from '../../foundation/validate/payload.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

export const themePreference = payloadNamed('theme preference', choice('system', 'light', 'dark'));
export type ThemePreference = Checked<typeof themePreference>;

export interface ThemeState {
  preference: ThemePreference;
  resolved: 'light' | 'dark';
}

export const languagePreference = payloadMatching('language preference', isLocalePreference);

/** A change only takes effect after a restart, so a page has to know both. */
export interface HardwareAcceleration {
  enabled: boolean;
  enabledAtLaunch: boolean;
}

export const notificationPreferences = payloadNamed(
  'notification-preferences',
  rpcObject({ isEnabled: flag, isSoundEnabled: flag }),
);
export type NotificationPreferences = Checked<typeof notificationPreferences>;

/** What the system lets the app do, which only the user can change. */
export interface NotificationPermission {
  status: 'granted' | 'denied' | 'undetermined' | 'unknown';
  canOpenSettings: boolean;
}

/** Null when the system doesn't say, or when the user has chosen none. */
export interface TimeZoneState {
  detected: string | null;
  override: string | null;
}

export const reviewInstructions = rpcObject({
  isEnabled: flag,
  allowInstructions: rpcArray(text),
  blockInstructions: rpcArray(text),
  approvalMode: rpcOptional(choice('auto_review', 'read_only', 'run_everything')),
});
export type ReviewInstructions = Checked<typeof reviewInstructions>;
