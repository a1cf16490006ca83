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
  /** There is no keyring, so every sign-in ends with the app. */
  isInMemoryOnly?: true;
}
