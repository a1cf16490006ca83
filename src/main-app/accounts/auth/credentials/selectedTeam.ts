import { TambSelectedTeamSecretScopeRequiredError } from '../../../../foundation/errors/domainError.ts';
import {
  type AccountScope,
  accountScopeOfToken,
  tokenSubjectScope,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { isTeamId, parseTeamId } from '../../../../foundation/model/accounts/teamId.ts';
import { SELECTED_TEAM_SECRET } from '../../../../main-core/secrets/secretNames.ts';
import type { AuthContext, AuthEnvironment } from '../authContext.ts';
import { TambAuthSelectedTeamStateError, TambAuthSignInRequiredError } from '../authErrors.ts';

/** `keep` when the team can't be told now: others keep the one that they know. */
export type SelectedTeamSnapshot =
  { kind: 'keep' } | { kind: 'clear' } | { kind: 'replace'; teamId: number; accountScope: AccountScope };

export interface SelectedTeams {
  getSelectedTeamId(): Promise<number | undefined>;
  /** Undefined for any account but the active one. */
  getSelectedTeamIdForAccountScope(scope: AccountScope): Promise<number | undefined>;
  getSelectedTeamSnapshot(): Promise<SelectedTeamSnapshot>;
  setSelectedTeamId(
    teamId: number | undefined,
    scope: AccountScope,
  ): Promise<{ kind: 'updated' | 'superseded' }>;
}

export function createSelectedTeams(context: AuthContext): SelectedTeams {
  const { secrets, session, stored, texts, environment, mutateCredentials } = context;
  const fixedTeamId = fixedTeamOf(environment);

  const readTeam = async (): Promise<number | undefined> => {
    if (fixedTeamId !== undefined) return fixedTeamId;
    const text = await secrets.readSecret(SELECTED_TEAM_SECRET);
    if (text === null) {
      if (!session.isSelectedTeamKnown && !secrets.isEncryptedStorageAvailable())
        throw new TambAuthSelectedTeamStateError(
          'Selected team state is unavailable while secure storage is unavailable',
        );
      session.isSelectedTeamKnown = true;
      return undefined;
    }
    const teamId = parseTeamId(text);
    if (teamId === undefined) throw new TambAuthSelectedTeamStateError('Stored selected team id is invalid');
    session.isSelectedTeamKnown = true;
    return teamId;
  };

  return {
    getSelectedTeamId: () => mutateCredentials(readTeam),
    getSelectedTeamIdForAccountScope: (scope) =>
      mutateCredentials(async () => ((await stored.readActiveScope()) === scope ? readTeam() : undefined)),
    getSelectedTeamSnapshot: () =>
      mutateCredentials(async () => {
        if (session.signedOut) return { kind: 'clear' };
        const token = await secrets.readAccessTokenSecret();
        if (token.kind !== 'present') return { kind: token.kind === 'absent' ? 'clear' : 'keep' };
        const accountScope = tokenSubjectScope(token.value);
        if (!accountScope) return { kind: 'keep' };
        if (fixedTeamId !== undefined) return { kind: 'replace', teamId: fixedTeamId, accountScope };
        const team = await secrets.readSelectedTeamForAccount(accountScope);
        if (team.kind === 'present') return { kind: 'replace', teamId: team.teamId, accountScope };
        return { kind: team.kind === 'absent' ? 'clear' : 'keep' };
      }),
    async setSelectedTeamId(teamId, scope) {
      if (teamId !== undefined && !isTeamId(teamId))
        throw new TambAuthSelectedTeamStateError('Selected team id is invalid');
      return mutateCredentials(async () => {
        const pair = session.signedOut ? null : await stored.readActive();
        if (!pair) throw new TambAuthSignInRequiredError(texts);
        if (accountScopeOfToken(pair) !== scope) return { kind: 'superseded' };
        try {
          if (teamId === undefined) await secrets.deleteSecret(SELECTED_TEAM_SECRET);
          else await secrets.writeSecret(SELECTED_TEAM_SECRET, String(teamId));
        } catch (error) {
          if (!(error instanceof TambSelectedTeamSecretScopeRequiredError)) throw error;
          const message = 'Selected team cannot be stored until the account is saved';
          throw new TambAuthSelectedTeamStateError(message, { cause: error });
        }
        session.isSelectedTeamKnown = true;
        return { kind: 'updated' };
      });
    },
  };
}

/** A developer's choice of team. The packaged app only takes the user's. */
const fixedTeamOf = ({ packaged, selectedTeamIdOverride = '' }: AuthEnvironment): number | undefined =>
  packaged ? undefined : parseTeamId(selectedTeamIdOverride);
