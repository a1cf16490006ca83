import { join } from 'node:path';
import type { Secrets } from '../../desktop-runtime/contract/secrets.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { lazy } from '../../foundation/lazy.ts';
import { type AccountScope, accountScopeOfToken } from '../../foundation/model/accounts/accountScope.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import { olderEntriesIn } from './olderEntries.ts';
import {
  activeSecrets,
  hasAccountSecrets,
  profileOfToken,
  readAccounts,
  type SavedAccount,
  type SavedProfile,
  without,
  withoutAccount,
  withoutActiveSecret,
  withProfile,
  withSavedAccount,
} from './savedAccounts.ts';
import { createFileHome, createMemoryHome, type SecretHome, withSecret } from './secretHomes.ts';
import {
  ACCESS_TOKEN_SECRET,
  isAccountSecret,
  REFRESH_TOKEN_SECRET,
  SELECTED_TEAM_SECRET,
} from './secretNames.ts';
import { openSecretRecordFile, type SecretEntries } from './secretRecordFile.ts';

export interface CredentialPair {
  accessToken: string;
  refreshToken: string;
}

export interface SavedAccounts {
  accounts: (SavedProfile & { id: AccountScope })[];
  activeAccountId: AccountScope | null;
  corrupt: boolean;
}

export type SecretReading<Present> = ({ kind: 'present' } & Present) | { kind: 'absent' | 'unreadable' };

/**
 * Credentials and other secrets of this computer's accounts, sealed on disk or, without a keyring, in memory.
 * `secretNames.ts` lists the active account's names; the host may use any others for itself.
 */
export interface SecretStorage {
  isEncryptedStorageAvailable(): boolean;
  waitForEncryptedStorage(): Promise<boolean>;
  /** Resolves once the keyring is open, which may be long after `waitForEncryptedStorage` has ended. */
  whenEncryptedStorageOpens(): Promise<void>;
  /** Null for what is missing or can't be opened. */
  readSecret(name: string): Promise<string | null>;
  /** Waits until the keyring has answered, so that the secret is stored where it outlives the process. */
  writeSecret(name: string, value: string): Promise<void>;
  deleteSecret(name: string): Promise<void>;
  listSavedAccounts(): Promise<SavedAccounts>;
  readAccessTokenSecret(): Promise<SecretReading<{ value: string }>>;
  readSelectedTeamForAccount(
    scope: AccountScope,
  ): Promise<SecretReading<{ teamId: number }> | { kind: 'corrupt' }>;
  readMivrenAuthTokensForAccount(scope: AccountScope): Promise<CredentialPair | undefined>;
  /** Stores both tokens in one step, and leaves the active account active unless `clearActive` says otherwise. */
  saveMivrenAuthTokensForAccount(pair: CredentialPair, options?: { clearActive?: boolean }): Promise<void>;
  updateKnownAccountProfile(scope: AccountScope, profile: SavedProfile): Promise<void>;
  removeAccount(scope: AccountScope): Promise<void>;
}

export interface SecretStorageOptions {
  dataFolder: string;
  secrets: Secrets;
  /** For developers who want to see the app without a keyring. */
  simulateUnavailable?: boolean;
}

type Change = (entries: SecretEntries, home: SecretHome) => SecretEntries;

const UNREADABLE = 'The stored secrets can’t be read';

export function createSecretStorage(options: SecretStorageOptions): SecretStorage {
  const secrets: Secrets = {
    ...options.secrets,
    ...(options.simulateUnavailable && { isAvailable: () => false, whenSettled: async () => false }),
  };
  const memory = createMemoryHome();
  const file = createFileHome(openSecretRecordFile(join(options.dataFolder, 'secrets.json')), secrets);
  let isSettled = false;
  const wait = lazy(async () => {
    await secrets.whenSettled();
    isSettled = true;
  });
  const settle = async () => {
    await wait();
    return secrets.isAvailable();
  };

  /** A session that began in memory stays there: half of it must not come from another account's file. */
  const homeOf = (name: string): SecretHome => {
    const kept = memory.read();
    return (isAccountSecret(name) ? hasAccountSecrets(kept) : Object.hasOwn(kept, name)) ? memory : file;
  };

  /** Seals entries of earlier builds or, without a keyring, at least takes them off the disk. */
  const takeInOlderEntries = () => {
    const entries = file.read() ?? {};
    const older = isSettled ? olderEntriesIn(entries, file.open) : [];
    if (older.length === 0) return;
    const rest = without(entries, ...older.map(({ name }) => name));
    const takeIn = (home: SecretHome, kept: SecretEntries, taken: typeof older) =>
      taken.reduce((all, entry) => withSecret(all, home, entry), kept);
    if (!secrets.isAvailable()) {
      const isNews = ({ name }: { name: string }) => homeOf(name) === file;
      memory.write(takeIn(memory, memory.read(), older.filter(isNews)));
    }
    // The file's owner hears of a failure, and the next call tries again.
    attemptSync(() => file.write(secrets.isAvailable() ? takeIn(file, rest, older) : rest));
  };

  const look = (name: string) => {
    takeInOlderEntries();
    const home = homeOf(name);
    return { home, entries: home.read() };
  };
  const save = (home: SecretHome, change: Change) => {
    const entries = home.read();
    if (!entries) throw new Error(UNREADABLE);
    const changed = change(entries, home);
    if (!areJsonValuesEqual(changed, entries)) home.write(changed);
  };
  const saveWhereItLasts = async (name: string, change: Change) => {
    const isAvailable = await settle();
    const { home } = look(name);
    save(isAvailable && file.read() ? home : memory, change);
  };

  return {
    isEncryptedStorageAvailable: () => secrets.isAvailable(),
    waitForEncryptedStorage: settle,
    whenEncryptedStorageOpens: secrets.whenOpen,
    async readSecret(name) {
      const { home, entries } = look(name);
      if (isAccountSecret(name)) return home.open(activeSecrets(entries ?? {})[name]);
      // A caller that took this for a missing secret would make a new one in its place.
      if (!entries) throw new Error(UNREADABLE);
      return home.open(entries[name]);
    },
    writeSecret: (name, value) =>
      saveWhereItLasts(name, (entries, home) => withSecret(entries, home, { name, value })),
    async deleteSecret(name) {
      const home = homeOf(name);
      if (!isAccountSecret(name)) return save(home, (entries) => without(entries, name));
      const remove: Change = (entries) => withoutActiveSecret(entries, name);
      // What an earlier run has sealed would sign the same user in again as soon as there is a keyring.
      const active = activeAccountIn(file);
      if (home === memory && active && active === activeAccountIn(memory)) save(file, remove);
      save(home, remove);
    },
    async listSavedAccounts() {
      const { home, entries } = look(ACCESS_TOKEN_SECRET);
      const isOpen = home === memory || secrets.isAvailable();
      const record = isOpen ? readAccounts(entries ?? {}) : null;
      const accounts = [...(record?.accounts ?? [])].flatMap(([id, { secrets, profile }]) => {
        const isInUse = home === memory && id === record?.active;
        const isSaved = ACCESS_TOKEN_SECRET in secrets && (REFRESH_TOKEN_SECRET in secrets || isInUse);
        return isSaved ? [{ id, ...profile }] : [];
      });
      const corrupt = readAccounts(file.read() ?? {}) === null;
      return { accounts, activeAccountId: record?.active ?? null, corrupt };
    },
    async readAccessTokenSecret() {
      const { home, entries } = look(ACCESS_TOKEN_SECRET);
      if (!entries) return { kind: 'unreadable' };
      const stored = activeSecrets(entries)[ACCESS_TOKEN_SECRET];
      if (stored === undefined) return { kind: 'absent' };
      const value = home.open(stored);
      return value === null ? { kind: 'unreadable' } : { kind: 'present', value };
    },
    async readSelectedTeamForAccount(scope) {
      const { home, entries } = look(SELECTED_TEAM_SECRET);
      if (!entries) return { kind: 'unreadable' };
      const stored = secretsOf(entries, home, scope)[SELECTED_TEAM_SECRET];
      if (stored === undefined) return { kind: 'absent' };
      const text = home.open(stored);
      if (text === null) return { kind: 'unreadable' };
      const teamId = parseTeamId(text);
      return teamId === undefined ? { kind: 'corrupt' } : { kind: 'present', teamId };
    },
    async readMivrenAuthTokensForAccount(scope) {
      const { home, entries } = look(ACCESS_TOKEN_SECRET);
      const stored = secretsOf(entries ?? {}, home, scope);
      const accessToken = home.open(stored[ACCESS_TOKEN_SECRET]);
      const refreshToken = home.open(stored[REFRESH_TOKEN_SECRET]);
      return accessToken && refreshToken ? { accessToken, refreshToken } : undefined;
    },
    saveMivrenAuthTokensForAccount: (pair, { clearActive = false } = {}) =>
      saveWhereItLasts(ACCESS_TOKEN_SECRET, (entries, home) => {
        const scope = accountScopeOfToken(pair);
        const tokens = {
          [ACCESS_TOKEN_SECRET]: home.seal(pair.accessToken),
          [REFRESH_TOKEN_SECRET]: home.seal(pair.refreshToken),
        };
        // While the list of accounts can't be read, the credentials in use are kept at the top level.
        const standsAlone = !readAccounts(entries) && ACCESS_TOKEN_SECRET in secretsOf(entries, home, scope);
        if (standsAlone && !clearActive) return { ...entries, ...tokens };
        const account: SavedAccount = { secrets: tokens, profile: profileOfToken(pair.accessToken) };
        return withSavedAccount(entries, { scope, account, clearActive });
      }),
    async updateKnownAccountProfile(scope, profile) {
      save(homeOf(ACCESS_TOKEN_SECRET), (entries) => withProfile(entries, scope, profile));
    },
    async removeAccount(scope) {
      save(homeOf(ACCESS_TOKEN_SECRET), (entries) => withoutAccount(entries, scope));
    },
  };
}

const activeAccountIn = ({ read }: SecretHome) => readAccounts(read() ?? {})?.active;

/** An account's stored secrets, including those at the top level when they are its own. */
function secretsOf(entries: SecretEntries, home: SecretHome, scope: AccountScope): SecretEntries {
  const accessToken = home.open(entries[ACCESS_TOKEN_SECRET]);
  const isOurs = accessToken !== null && accountScopeOfToken({ accessToken }) === scope;
  return { ...(isOurs && entries), ...readAccounts(entries)?.accounts.get(scope)?.secrets };
}
