import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';

export interface HostSettingsFence {
  /** Nothing is sent to the box of another account. */
  expectedAccountScope?: AccountScope;
  /** Asked again right before the change goes out. */
  isCurrent?(): boolean;
}

/** Answers with the box's settings after the change, or null when it didn't get there. */
export type SyncHostSettingsToBox = (
  change: AccountHostSettings,
  fence?: HostSettingsFence,
) => Promise<AccountHostSettings | null | undefined>;
