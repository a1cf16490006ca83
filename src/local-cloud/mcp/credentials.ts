import { DEFAULT_MCP_ACCOUNT_KEY } from '../../foundation/model/connectors/mcpAccountKey.ts';
import type { CloudAccount } from '../world/accounts.ts';

export interface StoredCredential {
  serverIdentifier: string;
  accountKey: string;
  token: string;
  accountEmail?: string;
}

/** What the backend holds after a sign-in. Only the one who dials a server ever reads a token. */
export const credentialsOf = (account: CloudAccount) =>
  account.keep('mcp credentials', () => ({ all: [] as StoredCredential[] }));

const isFor =
  (serverIdentifier: string, accountKey: string) =>
  (one: StoredCredential): boolean =>
    one.serverIdentifier === serverIdentifier && one.accountKey === accountKey;

export const credentialOf = (
  account: CloudAccount,
  serverIdentifier: string,
  accountKey = DEFAULT_MCP_ACCOUNT_KEY,
): StoredCredential | undefined => credentialsOf(account).all.find(isFor(serverIdentifier, accountKey));

export function storeCredential(account: CloudAccount, credential: StoredCredential): void {
  const kept = credentialsOf(account);
  const isReplaced = isFor(credential.serverIdentifier, credential.accountKey);
  kept.all = [...kept.all.filter((one) => !isReplaced(one)), credential];
}

export function dropCredential(account: CloudAccount, serverIdentifier: string, accountKey: string): void {
  const kept = credentialsOf(account);
  const isDropped = isFor(serverIdentifier, accountKey);
  kept.all = kept.all.filter((one) => !isDropped(one));
}
