import type { CloudAccount } from '../world/accounts.ts';
import type { CloudServer } from './accountServers.ts';

const allowedOf = (account: CloudAccount) =>
  account.keep('allowed servers', () => ({ identifiers: [] as string[] }));

/** A plugin that a team has installed for all members does nothing in a member's name until that member allows it. */
export const needsGrant = (
  account: CloudAccount,
  { plugin, serverIdentifier }: Pick<CloudServer, 'plugin' | 'serverIdentifier'>,
): boolean => plugin?.team?.isRequired === true && !allowedOf(account).identifiers.includes(serverIdentifier);

export function allowServer(account: CloudAccount, serverIdentifier: string): void {
  const allowed = allowedOf(account);
  allowed.identifiers = [...new Set([...allowed.identifiers, serverIdentifier])];
}
