import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import {
  type AccountScope,
  accountScopeOfToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { isTeamId } from '../../../../foundation/model/accounts/teamId.ts';
import {
  ACCESS_TOKEN_SECRET,
  accountSecretNames,
  REFRESH_TOKEN_SECRET,
  SELECTED_TEAM_SECRET,
} from '../../../../main-core/secrets/secretNames.ts';
import type { CredentialPair, SecretStorage } from '../../../../main-core/secrets/secretStorage.ts';
import type { CredentialSession } from './credentialSession.ts';

/** What a sign-in brings. Without `selectedTeam`, the one that the account had stays. */
export interface NewCredentials {
  pair: CredentialPair;
  selectedTeam?: { teamId: number | undefined };
}

/** Each method takes several steps: call it only within `mutateCredentials`. */
export interface StoredCredentials {
  /** Null when either token is missing. */
  readActive(): Promise<CredentialPair | null>;
  readActiveScope(): Promise<AccountScope | null>;
  /** All or nothing: when it fails, or is no longer wanted at the end, the earlier account stays signed in. */
  replaceActive(credentials: NewCredentials, isWanted: () => boolean): Promise<boolean>;
  /** Answers with what went wrong. */
  removeActive(): Promise<unknown[]>;
}

export function createStoredCredentials(deps: {
  secrets: SecretStorage;
  session: CredentialSession;
}): StoredCredentials {
  const { secrets, session } = deps;

  const readActive = async () => {
    const accessToken = await secrets.readSecret(ACCESS_TOKEN_SECRET);
    const refreshToken = await secrets.readSecret(REFRESH_TOKEN_SECRET);
    return accessToken && refreshToken ? { accessToken, refreshToken } : null;
  };

  const writeActive = async ({ pair, selectedTeam }: NewCredentials) => {
    // The access token names the account that the rest belongs to.
    await secrets.writeSecret(ACCESS_TOKEN_SECRET, pair.accessToken);
    await secrets.writeSecret(REFRESH_TOKEN_SECRET, pair.refreshToken);
    if (!selectedTeam) return;
    const { teamId } = selectedTeam;
    if (isTeamId(teamId)) await secrets.writeSecret(SELECTED_TEAM_SECRET, String(teamId));
    else await secrets.deleteSecret(SELECTED_TEAM_SECRET);
  };

  const removeActive = async () => {
    const failures: unknown[] = [];
    for (const name of accountSecretNames)
      await secrets.deleteSecret(name).catch((error: unknown) => failures.push(error));
    return failures;
  };

  /** Notes what a write will change, and answers with a function that undoes it. */
  const prepareUndo = async (scope: AccountScope) => {
    const departing = await readActive();
    const selectedTeam = { teamId: Number(await secrets.readSecret(SELECTED_TEAM_SECRET)) };
    const saved = await secrets.readMivrenAuthTokensForAccount(scope);
    const putBack = async () => {
      if (!departing || accountScopeOfToken(departing) !== scope) {
        if (saved) await secrets.saveMivrenAuthTokensForAccount(saved, { clearActive: true });
        else await secrets.removeAccount(scope);
      }
      if (departing) await writeActive({ pair: departing, selectedTeam });
    };
    return async () => {
      try {
        if (departing || saved) return await putBack();
      } catch (error) {
        reportDesktopEdgeFailure('mivren-auth', 'saved-accounts-restore', error);
      }
      session.change({ kind: 'revoked', status: { kind: 'logged-out' } });
      const failures = await removeActive();
      if (failures.length > 0)
        throw new AggregateError(failures, 'Failed to remove superseded Mivren credentials');
    };
  };

  return {
    readActive,
    async readActiveScope() {
      const accessToken = await secrets.readSecret(ACCESS_TOKEN_SECRET);
      return accessToken === null ? null : accountScopeOfToken({ accessToken });
    },
    removeActive,
    async replaceActive(credentials, isWanted) {
      // What a sign-out had to leave behind must not come back as a saved account.
      if (session.signedOut) await removeActive();
      const undo = await prepareUndo(accountScopeOfToken(credentials.pair));
      try {
        await writeActive(credentials);
      } catch (error) {
        await undo();
        throw error;
      }
      if (!isWanted()) {
        await undo();
        return false;
      }
      session.change({ kind: 'active' });
      session.isSignOutReported = false;
      if (credentials.selectedTeam) session.isSelectedTeamKnown = true;
      return true;
    },
  };
}
