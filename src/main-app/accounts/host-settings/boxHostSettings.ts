import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';

/** What the account's part of the host keeps in the settings of the user's box. */
export interface AccountHostSettings {
  hasSeenOnboarding?: boolean | null;
  /** Who has seen it: a box outlives the sign-in. */
  hasSeenOnboardingAccountScope?: AccountScope | null;
  messagesEnabled?: boolean;
  selectedTeam?: { teamId: number; accountScope: AccountScope } | null;
}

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
