import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { parseFeedbackReport } from '../../../foundation/model/accounts/feedbackReport.ts';
import type { LocaleState } from '../../../foundation/model/settings/locales.ts';
import {
  agentId,
  choice,
  flag,
  nonEmptyText,
  number,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import { rpcNullable, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { timeZone } from '../computerUpgrade.ts';
import {
  type HardwareAcceleration,
  languagePreference,
  type NotificationPermission,
  type NotificationPreferences,
  notificationPreferences,
  type ThemeState,
  type TimeZoneState,
  themePreference,
} from '../desktopSettings.ts';

export interface WindowState {
  isFullscreen: boolean;
  isMaximized: boolean;
}

/** Each method is about the window of the calling page. */
export const windowMethods = {
  getWindowState: rpcMethod<WindowState>().noArgs,
  isWindowShown: rpcMethod<boolean>().noArgs,
  minimizeWindow: rpcMethod().noArgs,
  focusWindow: rpcMethod().noArgs,
  toggleMaximizeWindow: rpcMethod().noArgs,
  closeWindow: rpcMethod().noArgs,
  /** How much of the change the screen had room for. */
  resizeWindowWidth: rpcMethod<number>().args({ deltaWidth: number }),
  /** Pastes as the key does. Pages can't do that themselves: of copied files they read only the paths. */
  pasteIntoPage: rpcMethod().noArgs,
  openChatPopout: rpcMethod().args({ agentId, at: rpcNullable(rpcObject({ x: number, y: number })) }),
  setTitleBarOverlayTone: rpcMethod().args({ isOverlayTone: flag }),

  openExternal: rpcMethod().args({ url: text }),
  /** Whether the page takes the links that the system hands to the app. Until then they wait. */
  markDeepLinksReady: rpcMethod().args({ isReady: flag }),

  // What the user looks at and does
  setViewingAgent: rpcMethod().args({
    agentId: rpcNullable(agentId),
    taskId: rpcOptional(nonEmptyText),
    viewedAtMs: rpcOptional(number),
    /** The main chat stands beside the thread. */
    isMainChatBeside: rpcOptional(flag),
  }),
  setComposingAgent: rpcMethod().args({ agentId, composing: flag }),
  setComputerViewOpen: rpcMethod().args({ isOpen: flag }),
  signalBoxIntent: rpcMethod().args({
    agentId,
    intent: choice('composer_focus', 'upload_start', 'file_open'),
  }),
  setUnreadFilterMenuChecked: rpcMethod().args({ isChecked: flag }),

  submitFeedback: rpcMethod<{ ok: true } | { ok: false; code: string }>().args(
    payloadRead('feedback report', parseFeedbackReport),
  ),
};

/** A setter answers with the value that holds from now on. */
export const settingMethods = {
  getThemeState: rpcMethod<ThemeState>().noArgs,
  setThemePreference: rpcMethod<ThemeState>().args({ preference: themePreference }),
  getLanguageState: rpcMethod<LocaleState>().noArgs,
  setLanguagePreference: rpcMethod<LocaleState>().args({ preference: languagePreference }),
  /** Null until the user has chosen. */
  getBotColorInChatEnabled: rpcMethod<boolean | null>().noArgs,
  setBotColorInChatEnabled: rpcMethod<boolean | null>().args({ enabled: flag }),
  getSpellCheckEnabled: rpcMethod<boolean>().noArgs,
  setSpellCheckEnabled: rpcMethod<boolean>().args({ enabled: flag }),
  hasSpellingDictionary: rpcMethod<boolean>().noArgs,
  getHardwareAcceleration: rpcMethod<HardwareAcceleration>().noArgs,
  setHardwareAccelerationEnabled: rpcMethod<HardwareAcceleration>().args({ enabled: flag }),
  relaunchDesktop: rpcMethod().noArgs,

  getDesktopNotificationPreferences: rpcMethod<NotificationPreferences>().noArgs,
  setDesktopNotificationPreferences: rpcMethod<NotificationPreferences>().args({
    preferences: notificationPreferences,
  }),
  getDesktopNotificationPermission: rpcMethod<NotificationPermission>().noArgs,
  requestDesktopNotificationPermission: rpcMethod<NotificationPermission>().noArgs,
  /** False where the system has no such page. */
  openDesktopNotificationSettings: rpcMethod<boolean>().noArgs,

  getTimeZone: rpcMethod<TimeZoneState>().noArgs,
  /** In milliseconds; see the event `clock-lead-changed`. */
  getClockLead: rpcMethod<number>().noArgs,
  setTimeZoneOverride: rpcMethod<TimeZoneState>().args({ timeZone: rpcNullable(timeZone) }),
  getOnboardingSeen: rpcMethod<boolean>().noArgs,
  /** `moved`: another account has signed in meanwhile, and nothing was noted. */
  setOnboardingSeen: rpcMethod<'noted' | 'moved'>().args({ seen: flag, accountSlot: rpcNullable(text) }),
};
