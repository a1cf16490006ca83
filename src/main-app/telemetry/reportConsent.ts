import { PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { readCurrentPrivacyMode } from '../accounts/backend/privacyMode.ts';

/** Whether the user lets anything of theirs be kept. Undefined while that can't be told. */
export async function mayReport(access: BackendAccess): Promise<boolean | undefined> {
  const mode = await readCurrentPrivacyMode(access);
  return mode === undefined ? undefined : mode !== PrivacyMode.NO_STORAGE;
}

/** The same for what goes out without an account: it is about whoever is signed in. */
export async function mayReportWithoutAccount({
  access,
  admission,
}: Pick<Accounts, 'access' | 'admission'>): Promise<boolean | undefined> {
  const { kind } = await admission.getStatus();
  if (kind === 'logging-in') return undefined;
  return kind === 'logged-out' || mayReport(access);
}

/**
 * Sends, unless the user has refused: then there is nothing left to do. Fails while nobody can tell, so that what
 * waits goes on waiting.
 */
export async function sendIfAllowed<T>(
  allowed: Promise<boolean | undefined>,
  send: () => Promise<T>,
): Promise<T | undefined> {
  const isAllowed = await allowed;
  if (isAllowed === undefined) throw new Error('It isn’t known yet whether the user allows reports');
  return isAllowed ? send() : undefined;
}
