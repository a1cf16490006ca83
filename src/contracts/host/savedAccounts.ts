import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';

/** An account that has signed in on this computer. */
export interface SavedAccount {
  id: AccountScope;
  email?: string;
  name?: string;
  /** The picture itself, as a data URL. */
  avatar?: string;
}

export interface SavedAccounts {
  accounts: SavedAccount[];
  activeAccountId: AccountScope | null;
  /** The list is damaged, so accounts may be missing from it. */
  corrupt: boolean;
  /** Whether there is no keyring, so that every sign-in ends with the app. */
  isInMemoryOnly?: true;
}
