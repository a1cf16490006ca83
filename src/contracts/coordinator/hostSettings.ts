import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';

/** What the account's part of the host keeps in the settings of the user's box. */
export interface AccountHostSettings {
  hasSeenOnboarding?: boolean | null;
  /** Who has seen it: a box outlives the sign-in. */
  hasSeenOnboardingAccountScope?: AccountScope | null;
  messagesEnabled?: boolean;
  selectedTeam?: { teamId: number; accountScope: AccountScope } | null;
}

/** The box's answer. The box belongs to others too, so each member is checked where it is used. */
export type BoxHostSettings = AccountHostSettings & Readonly<Record<string, unknown>>;
