import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import type { BackendAccess } from './backendAccess.ts';

/** The identity with which a call goes out. */
export type BackendAuthMode =
  { mode: 'anonymous' } | { mode: 'required'; accessToken: string; teamId?: number };

export interface AuthSource extends Pick<BackendAccess, 'backend' | 'getAccessToken' | 'getTeamId'> {
  /** Every call is signed in, unless it may (`optional`) or must go out without an account. */
  authMode?: 'anonymous' | 'optional';
}

export async function resolveBackendAuth(source: AuthSource): Promise<BackendAuthMode> {
  if (source.authMode === 'anonymous') return { mode: 'anonymous' };
  const accessToken = await source.getAccessToken({ backendUrl: source.backend.backendUrl });
  if (source.authMode && !accessToken) return { mode: 'anonymous' };
  return signedInAs(accessToken, source);
}

/** The team must belong to the token's account, even if somebody else has signed in meanwhile. */
export async function signedInAs(
  accessToken: string,
  { getTeamId }: Pick<BackendAccess, 'getTeamId'>,
): Promise<BackendAuthMode> {
  const teamId = await getTeamId({ expectedAccountScope: accountScopeOfToken({ accessToken }) });
  return { mode: 'required', accessToken, teamId };
}
