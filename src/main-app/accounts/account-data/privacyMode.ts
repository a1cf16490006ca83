import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import { isTeamId } from '../../../foundation/model/accounts/teamId.ts';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { backendAccessForSlot } from '../backend/accountClients.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';

/** The backend's current mode. Fails when it can't be read, for callers that have to tell a failure from a choice. */
export async function fetchPrivacyMode(
  access: BackendAccess,
  expectedAccountScope?: AccountScope,
): Promise<PrivacyMode> {
  const teamId = await access.getTeamId(expectedAccountScope && { expectedAccountScope });
  const request = { teamId: isTeamId(teamId) ? teamId : undefined };
  return (await dashboardClient(access).getUserPrivacyMode(request, shortTimeout)).privacyMode;
}

export const modesWithTraining: readonly PrivacyMode[] = [
  PrivacyMode.USAGE_DATA_TRAINING_ALLOWED,
  PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED,
];

/** A mode that this version doesn't know counts as private. */
export const fetchIsPrivacyModeEnabled = async (access: BackendAccess): Promise<boolean> =>
  !modesWithTraining.includes(await fetchPrivacyMode(access));

/** An account that lets nothing be stored has no list of computers either. */
const modesWithStorage: readonly PrivacyMode[] = [PrivacyMode.NO_TRAINING, ...modesWithTraining];

/** Whether the account's machines may be stored, by its own choice or by that of the selected team. */
export async function checkMachineStoragePrivacy(
  access: BackendAccess,
  { accountSlot, policy }: { accountSlot: string; policy: 'account' | 'team' },
): Promise<boolean> {
  const changedText = 'Machine privacy check account changed before dispatch.';
  const fenced = backendAccessForSlot(access, accountSlot, changedText);
  try {
    const mode = await fetchPrivacyMode(
      policy === 'account' ? accessForTeam(fenced, undefined) : fenced,
      accountScopeOfPrincipal({ principal: accountSlot }),
    );
    return modesWithStorage.includes(mode);
  } catch (error) {
    reportReadingFailure('privacy-mode', error);
    throw error;
  }
}
