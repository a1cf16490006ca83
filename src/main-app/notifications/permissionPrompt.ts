import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../foundation/timing/retry.ts';
import type { NotificationPermission } from '../../contracts/host/desktopSettings.ts';
import type { PermissionReading } from './permissionReading.ts';

export interface PermissionPrompt {
  get(): Promise<NotificationPermission>;
  request(): Promise<NotificationPermission>;
  /** False where the system has no such page. */
  openSettings(): Promise<boolean>;
}

const SETTINGS_PAGES: Partial<Record<Facts['platform'], string>> = {
  darwin: 'x-apple.systempreferences:com.apple.Notifications-Settings.extension',
  win32: 'ms-settings:notifications',
};

class StillUndeterminedError extends Error {}

export function createPermissionPrompt(deps: {
  platform: Facts['platform'];
  read(): Promise<PermissionReading>;
  /** Systems ask their user when an app first shows a notice. False when none could be shown. */
  showProbe(): boolean;
  openUrl(url: string): Promise<void>;
  clock: Clock;
}): PermissionPrompt {
  const settingsPage = SETTINGS_PAGES[deps.platform];
  const answer = createRetryPolicy({
    name: 'tamb-notification-permission-prompt',
    initialDelayMs: 1_000,
    maxDelayMs: 1_000,
    backoffFactor: 1,
    maxAttempts: 60,
    shouldRetry: (failure) => failure instanceof StillUndeterminedError,
    keepEventLoopAliveDuringWaits: true,
    clock: deps.clock,
  });

  const get = async (): Promise<NotificationPermission> => {
    const reading = await deps.read();
    return {
      status: reading.kind === 'known' ? reading.osPermission : 'unknown',
      canOpenSettings: settingsPage !== undefined,
    };
  };
  const untilAnswered = async () => {
    try {
      await answer.runWithRetry(async () => {
        if ((await get()).status === 'undetermined') throw new StillUndeterminedError();
      });
    } catch (error) {
      // The user may answer much later.
      if (!(error instanceof RetryExhaustedError)) throw error;
    }
  };

  return {
    get,
    async request() {
      const before = await get();
      if (before.status === 'granted' || before.status === 'denied') return before;
      if (deps.showProbe() && before.status === 'undetermined') await untilAnswered();
      return get();
    },
    async openSettings() {
      if (settingsPage) await deps.openUrl(settingsPage);
      return settingsPage !== undefined;
    },
  };
}
