import type { CloudAccount } from '../world/accounts.ts';
import type { CloudServer } from './accountServers.ts';

const allowedOf = (account: CloudAccount) =>
  account.keep('allowed servers', () => ({ identifiers: [] as string[] }));

/** What a team has installed for all of its members does nothing in the name of one who hasn't allowed it yet. */
export const needsGrant = (
  account: CloudAccount,
  { plugin, serverIdentifier }: Pick<CloudServer, 'plugin' | 'serverIdentifier'>,
): boolean => plugin?.team?.isRequired === true && !allowedOf(account).identifiers.includes(serverIdentifier);

export function allowServer(account: CloudAccount, serverIdentifier: string): void {
  const allowed = allowedOf(account);
  allowed.identifiers = [...new Set([...allowed.identifiers, serverIdentifier])];
}
