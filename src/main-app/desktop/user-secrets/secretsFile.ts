import type { ParsedDurableFile } from '../../../foundation/durable/durableFile.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { UserSecrets } from './limits.ts';

/** Secrets of each account, by its scope. */
export type AccountSecrets = Readonly<Record<string, UserSecrets>>;

const VERSION = 2;
const FILE_NAME = 'user-secrets.json';
/** Holds the secrets of early versions, which knew one account only. */
export const UNCLAIMED_SCOPE = 'unclaimed';

export const userSecretsText = (accounts: AccountSecrets): string =>
  `${JSON.stringify({ version: VERSION, accounts }, null, 2)}\n`;

/** Throws on a damaged text. */
export function parseUserSecretsFile(text: string): ParsedDurableFile<AccountSecrets> {
  const stored: unknown = JSON.parse(text);
  if (!isUnknownRecord(stored)) throw new TypeError(`${FILE_NAME} is not a record`);
  const { version, secrets, accounts } = stored;
  if (typeof version !== 'number') throw new TypeError(`${FILE_NAME} version is not a number`);
  if (version === 1)
    return { kind: 'ok', value: isUserSecrets(secrets) ? { [UNCLAIMED_SCOPE]: secrets } : {} };
  if (version !== VERSION) return { kind: 'unsupported-version', version };
  const isValid = isUnknownRecord(accounts) && Object.values(accounts).every(isUserSecrets);
  return { kind: 'ok', value: isValid ? (accounts as AccountSecrets) : {} };
}

const isUserSecrets = (value: unknown): value is UserSecrets =>
  isUnknownRecord(value) && Object.values(value).every((secret) => typeof secret === 'string');
