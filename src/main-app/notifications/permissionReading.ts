import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { isUnknownRecord, ownMember } from '../../foundation/validate/records.ts';
import { loadMacModule, type NativeLoad } from '../nativeModule.ts';

export type OsPermission = 'granted' | 'denied' | 'undetermined';

/** What the system says about the app's notifications. */
export type PermissionReading =
  | { kind: 'known'; osPermission: OsPermission; osSetting: string; macosAlertSetting?: string }
  | {
      kind: 'unknown';
      reason: 'unsupported_platform' | 'native_unavailable' | 'read_failed';
      readError?: string;
    };

/** The part of the system that knows. */
export interface NotificationSettings {
  /** Gives `authorization` and `alerts`, in the system's own words. */
  notification_settings_async(): Promise<unknown>;
}

const loadNotificationSettings = (platform: string) =>
  loadMacModule<NotificationSettings>(platform, 'tamb-notification-settings', [
    'notification_settings_async',
  ]);

/** Never fails: what can't be read is a reading, too. */
export function createPermissionReader({
  platform,
  loadNative = () => loadNotificationSettings(platform),
}: {
  platform: Facts['platform'];
  loadNative?: () => NativeLoad<NotificationSettings>;
}): () => Promise<PermissionReading> {
  const settings = lazy(loadNative);
  return async () => {
    // Linux asks nobody.
    if (platform === 'linux') return { kind: 'unknown', reason: 'unsupported_platform' };
    const load = settings();
    if (load.kind !== 'loaded')
      return { kind: 'unknown', reason: 'native_unavailable', readError: load.loadError };
    try {
      return readingOf(await load.native.notification_settings_async());
    } catch (error) {
      return { kind: 'unknown', reason: 'read_failed', readError: errorLogTag(error) };
    }
  };
}

const permissions: Readonly<Record<string, OsPermission>> = {
  authorized: 'granted',
  provisional: 'granted',
  ephemeral: 'granted',
  denied: 'denied',
  notDetermined: 'undetermined',
};

function readingOf(answer: unknown): PermissionReading {
  const { authorization: osSetting, alerts } = isUnknownRecord(answer) ? answer : {};
  const osPermission = typeof osSetting === 'string' ? ownMember(permissions, osSetting) : undefined;
  if (typeof osSetting !== 'string' || !osPermission)
    return { kind: 'unknown', reason: 'read_failed', readError: 'unreadable' };
  return {
    kind: 'known',
    osPermission,
    osSetting,
    ...(typeof alerts === 'string' && { macosAlertSetting: alerts }),
  };
}
