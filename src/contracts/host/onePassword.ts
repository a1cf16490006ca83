/** Where a connection's access stands in its lifetime. */
export type CredentialLifecycle = 'active' | 'expiring' | 'grace' | 'expired' | 'provider-rejected';

/** A site at which a login may be filled in. */
export type CredentialTargetRule =
  | { kind: 'exact-host-port'; scheme: 'http' | 'https'; host: string; port: number }
  | { kind: 'registrable-domain'; registrableDomain: string };

export interface OnePasswordConnection {
  connectionId: string;
  accountUuid: string;
  accountEmail: string;
  accountUrl: string;
  vaultId: string;
  vaultName: string;
  itemCount: number;
  /** 0: never. */
  lastSyncedAtMs: number;
  /** The code of the last sync, if it failed. */
  syncError: string;
  lifecycle: CredentialLifecycle;
  /** `official`: the user authorizes at 1Password, which asks them about each login. */
  kind: 'service-account' | 'official';
  /** Only for an official one. */
  needsReconnect: boolean;
}

export interface OnePasswordItem {
  credentialId: string;
  title: string;
  category: string;
  sites: string[];
  targetRules: CredentialTargetRule[];
  vaultName: string;
  connectionId: string;
  catalogRevision: string;
}

/** Left from a service account, with items still to move. */
export interface OnePasswordPreviousVault {
  connectionId: string;
  accountUuid: string;
  vaultId: string;
  vaultName: string;
  itemCount: number;
}

/** What the account has at 1Password. Connections are those of the integration in use. */
export interface CredentialsState {
  connections: OnePasswordConnection[];
  items: OnePasswordItem[];
  previousVaults: OnePasswordPreviousVault[];
  usesPreviousIntegration: boolean;
}

export type CredentialConnectFailure = 'cancelled' | 'denied' | 'timeout' | 'oauth-error' | 'unavailable';

/** `detail` is 1Password's or the backend's own text, for the user. */
export type CredentialConnectOutcome =
  { ok: true } | { ok: false; code: CredentialConnectFailure; detail?: string };

export interface OnePasswordAccount {
  accountUuid: string;
  accountEmail: string;
  accountUrl: string;
}

/** How a service account can be connected: through 1Password on this computer, with a pasted token, or not at all. */
export type CredentialMintReadiness =
  { mode: 'app'; accounts: OnePasswordAccount[] } | { mode: 'token' } | { mode: 'none' };

export interface CredentialDecision {
  ok: boolean;
  /** A text for the user when the decision wasn't accepted. */
  detail?: string;
}

/** How an access request ended in the user's browser. The last three: nobody knows yet. */
export type BrowserApproval = {
  status: 'authorized' | 'denied' | 'cancelled' | 'error' | 'superseded' | 'unopened' | 'timeout';
  error?: string;
};

export interface VaultMoveItem {
  itemId: string;
  title: string;
}

/**
 * Null when 1Password's own program isn't on this computer, or doesn't have the account: the user then moves the items
 * by hand.
 */
export type VaultMovePreview = { items: VaultMoveItem[]; destinationVaultName: string } | null;

export type VaultMoveResult = { ok: true } | { ok: false; message: string };

/** A refusal whose text the user may read. */
export const ONE_PASSWORD_REFUSED = 'one-password/refused';
