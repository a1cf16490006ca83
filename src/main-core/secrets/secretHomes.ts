import type { Secrets } from '../../desktop-runtime/contract/secrets.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { type AccountScope, accountScopeOfToken } from '../../foundation/model/accounts/accountScope.ts';
import { readOlderEntry } from './olderEntries.ts';
import { profileOfToken, withAccessToken, withActiveSecret } from './savedAccounts.ts';
import { ACCESS_TOKEN_SECRET, isAccountSecret } from './secretNames.ts';
import type { SecretEntries, SecretRecordFile } from './secretRecordFile.ts';

/** Where secrets are kept, and how each of them is sealed there. */
export interface SecretHome {
  /** Null while its content can't be read. */
  read(): SecretEntries | null;
  write(entries: SecretEntries): void;
  seal(value: string): string;
  /** Null for what is missing or can't be opened now. */
  open(stored: string | undefined): string | null;
}

export interface MemoryHome extends SecretHome {
  read(): SecretEntries;
}

/** For a desktop without a keyring, and for a file that must not be touched. It ends with the process. */
export function createMemoryHome(): MemoryHome {
  let entries: SecretEntries = {};
  return {
    read: () => entries,
    write: (next) => void (entries = next),
    seal: (value) => value,
    open: (stored) => stored ?? null,
  };
}

export const createFileHome = (file: SecretRecordFile, secrets: Secrets): SecretHome => ({
  ...file,
  seal: (value) => Buffer.from(secrets.seal(value)).toString('base64'),
  open(stored = '') {
    const older = readOlderEntry(stored);
    if (older?.kind === 'plain') return older.value;
    const sealed = older?.sealed ?? stored;
    const opened = attemptSync(() => secrets.open(Buffer.from(sealed, 'base64')));
    return sealed !== '' && secrets.isAvailable() && opened.ok ? opened.value : null;
  },
});

/** The entries with the new value. An access token also makes its account the active one. */
export function withSecret(
  entries: SecretEntries,
  home: SecretHome,
  { name, value, scope }: { name: string; value: string; scope?: AccountScope },
): SecretEntries {
  const sealed = home.seal(value);
  if (name === ACCESS_TOKEN_SECRET)
    return withAccessToken(entries, {
      scope: scope ?? accountScopeOfToken({ accessToken: value }),
      sealed,
      profile: profileOfToken(value),
    });
  if (isAccountSecret(name)) return withActiveSecret(entries, name, sealed);
  return { ...keepUnopened(entries, home, name), [name]: sealed };
}

/**
 * A key that can't be opened today may open again tomorrow, and other files may need it, so a new one must not replace
 * it.
 */
function keepUnopened(entries: SecretEntries, home: SecretHome, name: string): SecretEntries {
  const stored = entries[name];
  if (stored === undefined || home.open(stored) !== null) return entries;
  let number = 1;
  while (Object.hasOwn(entries, `${name}.unopened-${number}`)) number += 1;
  return { ...entries, [`${name}.unopened-${number}`]: stored };
}
