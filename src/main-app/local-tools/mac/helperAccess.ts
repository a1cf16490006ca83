import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import type { HelperClientOptions } from '../../../foundation/mac-helper/deviceClients.ts';

/** The host's way to the macOS helper. */
export interface HelperAccess extends HelperClientOptions {
  /** Whether the helper is installed. Always false on other systems than macOS. */
  isHelperPresent(): boolean;
  openUrl(url: string): Promise<void>;
}

export function requireHelper({ isHelperPresent }: HelperAccess, detail: string): void {
  if (!isHelperPresent()) throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail });
}

export type PrivacyPane =
  | 'Accessibility'
  | 'AllFiles'
  | 'Automation'
  | 'Calendars'
  | 'Contacts'
  | 'LocationServices'
  | 'Reminders'
  | 'ScreenCapture';

export const openPrivacySettings = ({ openUrl }: HelperAccess, pane: PrivacyPane): Promise<void> =>
  openUrl(`x-apple.systempreferences:com.apple.preference.security?Privacy_${pane}`);
