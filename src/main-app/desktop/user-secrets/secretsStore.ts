import { basename } from 'node:path';
import type { Secrets } from '../../../desktop-runtime/contract/secrets.ts';
import { openReportedFile } from '../../../foundation/durable/reportedFile.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { mapValues } from '../../../foundation/mapValues.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { type UserSecrets, validateUserSecrets } from './limits.ts';
import {
  type AccountSecrets,
  parseUserSecretsFile,
  UNCLAIMED_SCOPE,
  userSecretsText,
} from './secretsFile.ts';

export interface UserSecretsSnapshot {
  secrets: UserSecrets;
  accountScope: AccountScope;
}

/**
 * The secrets that each account gives to its Bots. On disk, only sealed values lie.
 *
 * No page has fields for them, and nothing in the app calls `write`: the box gets what already stands in the file.
 */
export interface UserSecretsStore {
  /** Whether the account has secrets. True as well while they can't be read. */
  has(accountScope: AccountScope): boolean;
  /** Null for an account that has never had any. Fails while the keyring is locked. */
  export(accountScope: AccountScope): UserSecretsSnapshot | null;
  write(snapshot: UserSecretsSnapshot): void;
}

class UserSecretsRefusedError extends TambDomainError {
  override name = 'UserSecretsRefusedError';
}

export function openUserSecretsStore(
  path: string,
  keyring: Pick<Secrets, 'isAvailable' | 'seal' | 'open'>,
): UserSecretsStore {
  const { file } = openReportedFile(path, { area: 'user-secrets', parse: parseUserSecretsFile });

  const read = (): AccountSecrets => {
    const result = file.read();
    if (result.kind === 'ok') return result.value;
    if (result.kind === 'absent') return {};
    // An empty set would take the secrets from the user's Bots.
    throw new UserSecretsRefusedError(`${basename(path)} can’t be read`);
  };

  return {
    has(accountScope) {
      const result = file.read();
      if (result.kind !== 'ok') return result.kind !== 'absent';
      return accountScope in result.value || UNCLAIMED_SCOPE in result.value;
    },
    export(accountScope) {
      const { [UNCLAIMED_SCOPE]: unclaimed, ...accounts } = read();
      const sealed = accounts[accountScope] ?? unclaimed;
      if (!sealed) return null;
      // From now on they belong to this account, and no other one comes upon them.
      if (sealed === unclaimed) file.write(userSecretsText({ ...accounts, [accountScope]: unclaimed }));
      return {
        accountScope,
        secrets: mapValues(sealed, (value) => keyring.open(Uint8Array.fromBase64(value))),
      };
    },
    write({ accountScope, secrets }) {
      const problem = validateUserSecrets(secrets);
      if (problem) throw new UserSecretsRefusedError(problem);
      if (!keyring.isAvailable()) throw new UserSecretsRefusedError('Secure storage is unavailable');
      const sealed = mapValues(secrets, (value) => keyring.seal(value).toBase64());
      file.write(userSecretsText({ ...read(), [accountScope]: sealed }));
    },
  };
}
