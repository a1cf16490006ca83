import type { CloudAccount } from '../world/accounts.ts';

export interface SharedLogin {
  credentialId: string;
  title: string;
  site: string;
  /** Counts its changes. */
  revision: number;
}

/** Reads one vault, with a credential that has to be renewed. */
export interface ServiceAccount {
  id: string;
  accountUuid: string;
  vaultId: string;
  /** Counts its credentials. */
  generation: number;
  issuedAtMs: number;
  syncedAtMs: number;
}

/** What an account has at 1Password, as the backend knows it. No tokens or keys are kept. */
interface OnePasswordRecord {
  usesPrevious: boolean;
  official: { connectedAtMs: number; syncedAtMs: number } | null;
  serviceAccounts: ServiceAccount[];
  logins: SharedLogin[];
  /** How the user has answered 1Password, by access request. */
  decisions: Record<string, 'approved' | 'denied'>;
}

const LOGINS: SharedLogin[] = [
  { credentialId: 'op-ferries', title: 'Tidewater Ferries', site: 'https://ferries.example', revision: 1 },
  { credentialId: 'op-museum', title: 'Harbour Museum', site: 'https://museum.example', revision: 1 },
];

export const onePasswordOf = (account: CloudAccount): OnePasswordRecord =>
  account.keep<OnePasswordRecord>('1password connections', () => ({
    usesPrevious: false,
    official: null,
    serviceAccounts: [],
    logins: structuredClone(LOGINS),
    decisions: {},
  }));

export const OFFICIAL = 'op-official';

/** The connection whose logins count, if there is one. */
export function connectionInUse(account: CloudAccount): string | null {
  const { usesPrevious, official, serviceAccounts } = onePasswordOf(account);
  if (usesPrevious) return serviceAccounts[0]?.id ?? null;
  return official && OFFICIAL;
}
