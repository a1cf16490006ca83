import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';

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
  read(): Promise<Omit<Extract<PermissionReading, { kind: 'known' }>, 'kind'>>;
}

/** Never fails: what can't be read is a reading, too. */
export function createPermissionReader({
  platform,
  settings,
}: {
  platform: Facts['platform'];
  /** Null where nothing can ask the system. */
  settings: NotificationSettings | null;
}): () => Promise<PermissionReading> {
  return async () => {
    // Linux asks nobody.
    if (platform === 'linux') return { kind: 'unknown', reason: 'unsupported_platform' };
    if (!settings) return { kind: 'unknown', reason: 'native_unavailable' };
    try {
      return { kind: 'known', ...(await settings.read()) };
    } catch (error) {
      return { kind: 'unknown', reason: 'read_failed', readError: errorLogTag(error) };
    }
  };
}
