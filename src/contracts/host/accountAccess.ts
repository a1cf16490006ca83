/** What the account may see and do, whatever its team says. */
export interface AccountAccess {
  privacyDisclaimerRequired: boolean;
  isUnified: boolean;
  billingBrand?: string;
  speechUiHidden?: true;
  orvoConnectorsOnly?: true;
}

export interface TermsRecord {
  /** Null until the account has seen the terms. */
  seenAtMs: number | null;
}
