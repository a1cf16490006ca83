import { decodeJwt } from 'jose/jwt/decode';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { TambSelectedTeamSecretScopeRequiredError } from '../../foundation/errors/domainError.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord, textEntriesOf } from '../../foundation/validate/records.ts';
import {
  ACCESS_TOKEN_SECRET,
  type AccountSecretName,
  accountSecretNames,
  REFRESH_TOKEN_SECRET,
  SELECTED_TEAM_SECRET,
} from './secretNames.ts';
import type { SecretEntries } from './secretRecordFile.ts';

export interface SavedProfile {
  email?: string;
  name?: string;
  avatar?: string;
}

export interface SavedAccount {
  /** Uses the same names as the file does for the active account. */
  secrets: SecretEntries;
  profile: SavedProfile;
}

export interface AccountRecord {
  accounts: ReadonlyMap<AccountScope, SavedAccount>;
  active: AccountScope | null;
}

/** The entry that holds the accounts, each secret in it sealed by itself. */
const ACCOUNTS = 'accounts';
const noAccounts: AccountRecord = { accounts: new Map(), active: null };
const noAccount: SavedAccount = { secrets: {}, profile: {} };

/** Whether the entries hold credentials of any account. */
export const hasAccountSecrets = (entries: SecretEntries): boolean =>
  [ACCOUNTS, ...accountSecretNames].some((name) => Object.hasOwn(entries, name));

/** Null when the record is there and can't be read. It is then left as it is. */
export function readAccounts(entries: SecretEntries): AccountRecord | null {
  const text = entries[ACCOUNTS];
  if (text === undefined) return noAccounts;
  const stored = parseJsonOrUndefined(text);
  if (!isUnknownRecord(stored) || !isUnknownRecord(stored.accounts)) return null;
  const accounts = new Map<AccountScope, SavedAccount>();
  for (const [scope, account] of Object.entries(stored.accounts)) {
    if (!isUnknownRecord(account) || !isUnknownRecord(account.secrets)) return null;
    const secrets = textEntriesOf(account.secrets);
    accounts.set(scope as AccountScope, { secrets, profile: toProfile(account.profile) });
  }
  const active = stored.active as AccountScope | null;
  return active === null || accounts.has(active) ? { accounts, active } : null;
}

/** The secrets in use: the active account's or, while there is none, those at the top level. */
export const activeSecrets = (entries: SecretEntries): SecretEntries => activeOf(entries)?.secrets ?? entries;

/** Makes the token's account the active one. */
export function withAccessToken(
  entries: SecretEntries,
  { scope, sealed, profile }: { scope: AccountScope; sealed: string; profile: SavedProfile },
): SecretEntries {
  const secrets = { [ACCESS_TOKEN_SECRET]: sealed };
  const record = readAccounts(entries);
  if (!record) return { ...entries, ...secrets };
  return withRecord(without(entries, ACCESS_TOKEN_SECRET), {
    accounts: withAccount(record, scope, { secrets, profile }),
    active: scope,
  });
}

export function withActiveSecret(
  entries: SecretEntries,
  name: AccountSecretName,
  sealed: string,
): SecretEntries {
  const secrets = { [name]: sealed };
  const active = activeOf(entries);
  if (active) {
    const accounts = withAccount(active.record, active.scope, { secrets, profile: {} });
    return withRecord(without(entries, name), { ...active.record, accounts });
  }
  // Otherwise the selected team would go to whichever account signs in next.
  if (name === SELECTED_TEAM_SECRET && Object.hasOwn(entries, ACCOUNTS) && readAccounts(entries))
    throw new TambSelectedTeamSecretScopeRequiredError();
  return { ...entries, ...secrets };
}

/** An account that is left without any token is no longer saved. */
export function withoutActiveSecret(entries: SecretEntries, name: AccountSecretName): SecretEntries {
  const rest = without(entries, name);
  const active = activeOf(entries);
  if (!active) return rest;
  const secrets = without(active.secrets, name);
  if (!(ACCESS_TOKEN_SECRET in secrets) && !(REFRESH_TOKEN_SECRET in secrets))
    return withoutAccount(rest, active.scope);
  const accounts = new Map(active.record.accounts).set(active.scope, { ...active, secrets });
  return withRecord(rest, { ...active.record, accounts });
}

/** Stores an account's secrets in one step, so that they stay together even if the process dies. */
export function withSavedAccount(
  entries: SecretEntries,
  { scope, account, clearActive }: { scope: AccountScope; account: SavedAccount; clearActive: boolean },
): SecretEntries {
  const record = readAccounts(entries);
  if (!record) throw new Error('The saved accounts can’t be read');
  const accounts = withAccount(record, scope, account);
  if (!clearActive) return withRecord(entries, { ...record, accounts });
  return withRecord(without(entries, ...accountSecretNames), { accounts, active: null });
}

export function withProfile(
  entries: SecretEntries,
  scope: AccountScope,
  profile: SavedProfile,
): SecretEntries {
  const record = readAccounts(entries);
  const known = record?.accounts.get(scope);
  if (!record || !known) return entries;
  return withRecord(entries, {
    ...record,
    accounts: new Map(record.accounts).set(scope, { ...known, profile }),
  });
}

export function withoutAccount(entries: SecretEntries, scope: AccountScope): SecretEntries {
  const record = readAccounts(entries);
  if (!record?.accounts.has(scope)) return entries;
  const accounts = new Map(record.accounts);
  accounts.delete(scope);
  return withRecord(entries, { accounts, active: record.active === scope ? null : record.active });
}

/** Read, not trusted: it only names the account in lists until the backend has answered. */
export function profileOfToken(accessToken: string): SavedProfile {
  const decoded = attemptSync(() => decodeJwt(accessToken));
  const { email, name, picture } = decoded.ok ? decoded.value : {};
  return toProfile({ email, name, avatar: picture });
}

export const without = (entries: SecretEntries, ...names: string[]): SecretEntries =>
  Object.fromEntries(Object.entries(entries).filter(([name]) => !names.includes(name)));

const toProfile = (value: unknown): SavedProfile => {
  const { email, name, avatar } = textEntriesOf(value);
  return { ...(email && { email }), ...(name && { name }), ...(avatar && { avatar }) };
};

function activeOf(entries: SecretEntries) {
  const record = readAccounts(entries);
  const account = record?.active ? record.accounts.get(record.active) : undefined;
  return record?.active && account ? { record, scope: record.active, ...account } : null;
}

/** Keeps what the account already has, except for what is given anew. */
function withAccount({ accounts }: AccountRecord, scope: AccountScope, { secrets, profile }: SavedAccount) {
  const known = accounts.get(scope) ?? noAccount;
  return new Map(accounts).set(scope, {
    secrets: { ...known.secrets, ...secrets },
    profile: { ...known.profile, ...profile },
  });
}

const withRecord = (entries: SecretEntries, { accounts, active }: AccountRecord): SecretEntries => ({
  ...entries,
  [ACCOUNTS]: JSON.stringify({ accounts: Object.fromEntries(accounts), active }),
});
