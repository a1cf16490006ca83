import type { CloudAccount } from '../world/accounts.ts';

export interface SharedLogin {
  credentialId: string;
  title: string;
  site: string;
  /** Counts its changes. */
  revision: number;
}

/** What an account has at 1Password, as the backend knows it. Of tokens and keys nothing is kept. */
interface OnePasswordRecord {
  usesPrevious: boolean;
  official: { connectedAtMs: number; syncedAtMs: number } | null;
  serviceAccount: { connectedAtMs: number; syncedAtMs: number; generation: number } | null;
  logins: SharedLogin[];
  /** How the user has answered 1Password, by access request. */
  decisions: Record<string, 'approved' | 'denied'>;
}

const LOGINS: SharedLogin[] = [
  { credentialId: 'op-ferries', title: 'Tidewater Ferries', site: 'https://ferries.example', revision: 1 },
  { credentialId: 'op-museum', title: 'Harbour Museum', site: 'https://museum.example', revision: 1 },
];

export const onePasswordOf = (account: CloudAccount): OnePasswordRecord =>
  account.keep<OnePasswordRecord>('1password', () => ({
    usesPrevious: false,
    official: null,
    serviceAccount: null,
    logins: structuredClone(LOGINS),
    decisions: {},
  }));

export const OFFICIAL = 'op-official';
export const SERVICE_ACCOUNT = 'op-service-account';

/** The connection whose logins count, if there is one. */
export function connectionInUse(account: CloudAccount): string | null {
  const { usesPrevious, official, serviceAccount } = onePasswordOf(account);
  if (usesPrevious) return serviceAccount && SERVICE_ACCOUNT;
  return official && OFFICIAL;
}
