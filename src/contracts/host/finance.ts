export interface FinanceAccount {
  accountId: string;
  name: string;
  accountClass: string;
  /** The last digits of its number. */
  mask?: string;
  currentBalance?: number;
  currency?: string;
}

/** One sign-in at a bank. */
export interface FinanceConnection {
  connectionId: string;
  status: 'active' | 'needs_sign_in' | 'failed' | 'unknown';
  /** Whether the first sync is done. Until then, accounts and balances may be missing. */
  hasSynced: boolean;
  institutionName?: string;
  /** A PNG in base64. */
  institutionLogo?: string;
  institutionIconUrl?: string;
  institutionPrimaryColor?: string;
  accounts: FinanceAccount[];
}

export interface FinanceOverview {
  connections: FinanceConnection[];
  /** How many links to a bank were begun and have not ended. */
  pendingLinkSessions: number;
}
