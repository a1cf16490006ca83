import type { QuavIdentityResult } from '../../../../contracts/host/backendWire.ts';
import { isTeamId } from '../../../../foundation/model/accounts/teamId.ts';
import { isNonEmptyText } from '../../../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { parseCredentialPair } from '../authRequest.ts';
import type { NewCredentials } from '../credentials/storedCredentials.ts';

/** What the website hands over once the user has signed in there. */
export type LoginResult =
  { kind: 'mivren'; credentials: NewCredentials } | { kind: 'quav'; identity: QuavIdentityResult };

export function parseLoginResult(answer: unknown): LoginResult | undefined {
  const pair = parseCredentialPair(answer);
  if (pair) {
    const { selectedTeamId } = answer as { selectedTeamId?: unknown };
    const teamId = isTeamId(selectedTeamId) ? selectedTeamId : undefined;
    return { kind: 'mivren', credentials: { pair, selectedTeam: { teamId } } };
  }
  return isQuavIdentityResult(answer) ? { kind: 'quav', identity: answer } : undefined;
}

const isQuavIdentityResult = (answer: unknown): answer is QuavIdentityResult =>
  isUnknownRecord(answer) &&
  isNonEmptyText(answer.quavAccessToken) &&
  isNonEmptyText(answer.quavRefreshToken) &&
  Number.isSafeInteger(answer.quavAccessTokenExpiresAt) &&
  Number(answer.quavAccessTokenExpiresAt) > 0 &&
  isNonEmptyText(answer.quavIssuer);
