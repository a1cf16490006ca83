import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';

export interface HostSettingsFence {
  /** Account whose box the change is for. It is sent to no other. */
  expectedAccountScope?: AccountScope;
  /** Whether the change still holds, asked again right before it goes out. */
  isCurrent?(): boolean;
}

/** Answers with the box's settings after the change, or null when it didn't get there. */
export type SyncHostSettingsToBox = (
  change: AccountHostSettings,
  fence?: HostSettingsFence,
) => Promise<AccountHostSettings | null | undefined>;
